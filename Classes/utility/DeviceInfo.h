// What the servers are told of the device and of this build.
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
    /// False, with an empty text, for a fact that this device does not tell.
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
