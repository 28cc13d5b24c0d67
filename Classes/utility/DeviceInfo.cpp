/*
 * Fetches device and version details through the Java bridge on each call, without caching them
 * here. An empty string means that a detail isn't available.
 */
#include "utility/DeviceInfo.h"

#include "JavaBridge.h"

namespace qorv::utility {

bool DeviceInfo::getSpec(Spec spec, std::string& out) {
    // Some cases below assign nothing, and text left over from the caller would then count as a
    // result.
    out.clear();
    switch (spec) {
        case kMac_En0:
            android::getMacAddress("en0", out);
            break;
        case kDeviceModel:
            out = android::getDeviceModel();
            break;
        case kSystemName:
            out = android::getDeviceSystemName();
            break;
        case kSystemVersion:
            out = android::getDeviceSystemVersion();
            break;
        case kHardwareName:
            out = android::getHardwareName();
            break;
        case kLocaleLanguage:
            out = android::getLocaleLanguage();
            break;
        case kDeviceId:
            out = android::getDeviceId();
            break;
        case kImsi:
            out = android::getImsi();
            break;
        case kImei:
            out = android::getImei();
            break;
        // `kMac_En1`, `kUserInterfaceIdiom`, `kAndroidId` and `kGameCenterId` end here, so the
        // function returns false for them.
        default:
            break;
    }
    return !out.empty();
}

int ClientDescription::major() { return android::getVersionMajorNumber(); }
int ClientDescription::minor() { return android::getVersionMinorNumber(); }
int ClientDescription::serialNumber() { return android::getVersionBuildNumber(); }

}  // namespace qorv::utility
