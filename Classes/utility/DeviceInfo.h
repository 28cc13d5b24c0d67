// Information about the device and the client's version, which is sent to the servers.
#pragma once
#include <string>

namespace qorv::utility {

struct DeviceInfo {
    enum Spec {
        kMac_En0,
        kMac_En1,
        kDeviceModel,
        kSystemName,
        kSystemVersion,
        kHardwareName,
        kUserInterfaceIdiom,
        kLocaleLanguage,
        kDeviceId,
        kAndroidId,
        kGameCenterId,
        kImsi,
        kImei,
    };
    /// Returns false and clears `out` if the device doesn't provide this information.
    static bool getSpec(Spec spec, std::string& out);
};

struct ClientDescription {
    static int major();
    static int minor();
    static int serialNumber();
    static std::string resourceDescription() { return "resource_android_x"; }
    static std::string marketSource() { return "unknown"; }
};

}  // namespace qorv::utility
