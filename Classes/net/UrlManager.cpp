#include "net/UrlManager.h"

#include <iterator>

#include "JavaBridge.h"
#include "net/ContractId.h"
#include "utility/ConfigFile.h"
#include "utility/Logger.h"

namespace qorv::net::remote_api {
namespace {

// The paths of the calls, ordered by `ContractId`. They are case-sensitive.
constexpr const char* kPaths[] = {
    "Package/VersionCheck",
    "Passport/Retrieve",
    "Passport/Login",
    "Passport/BindUser",
    "game/Enter",
    "UserData/BarPolicy",
    "Config/GetNewsboard",
    "Battle/fight",
    "Fighting/fight",
    "Battle/LevelChallenge",
    "Battle/ArenaRank",
    "UserData/FormationInspect",
    "Battle/LevelBonusDraw",
    "Battle/LevelClear",
    "Battle/LevelReset",
    "Config/RandomPlayerNamesGet",
    "Game/CampaignGet",
    "UserData/PlayerCreate",
    "UserData/PlayerFormationSet",
    "UserData/HeroSwitch",
    "UserData/HeroEquip",
    "UserData/HeroInherit",
    "UserData/HeroSummon",
    "UserData/HeroSurmount",
    "UserData/HeroDrawNew",
    "UserData/EquipmentRefine",
    "UserData/EquipmentSell",
    "UserData/EquipmentUpgrade",
    "UserData/SkillEquip",
    "UserData/SkillUpgrade",
    "UserData/SoulStarUpgrade",
    "UserData/PlayerDelete",
    "UserData/PackageOpen",
    "UserData/HeroDevelop",
    "UserData/HeroDevelopConfirm",
    "UserData/Archive",
    "UserData/ItemUse",
    "UserData/ItemSell",
    "UserData/HeroExpItemUse",
    "UserData/DataSync",
    "UserData/MessageGet",
    "UserData/MessageSend",
    "UserData/Redeem",
    "UserData/OnlineRewardGet",
    "UserData/Feedback",
    "UserData/HeroGet",
    "UserData/FormationRefresh",
    "UserData/DailyTask",
    "UserData/DailyTaskBonusGet",
    "UserData/DrawCardUseNew",
    "UserData/ForgeCooldown",
    "UserData/ForgeStatusGet",
    "UserData/GoldExchange",
    "UserData/SkillSynthesis",
    "UserData/EquipmentSynthesis",
    "UserData/Purchase",
    "Payment/ChargeOptions",
    "Payment/CreateOrderPb",
    "Friendship/FellowList",
    "Friendship/Find",
    "Friendship/Establish",
    "Friendship/FriendRequest",
    "Friendship/Remove",
    "Activity/ActivityRefresh",
    "Activity/HolyWineDrink",
    "Activity/SoulSacrifice",
    "Activity/CardLottery",
    "BloodBattle/Enter",
    "BloodBattle/Fight",
    "BloodBattle/AdditionChoose",
    "BloodBattle/DailyRank",
    "Activity/GoldenApple",
    "Activity/GoldenAppleLottery",
    "Activity/GoldenAppleRank",
    "StyxFerry/Enter",
    "StyxFerry/Ferry",
    "StyxFerry/Rank",
    "StyxFerry/Rob",
    "StyxFerry/BoxGain",
    "StyxFerry/BoxList",
    "StyxFerry/Reach",
    "StyxFerry/BoxOpen",
    "UserData/MonthlyCardUse",
    "Promotion/CodeRedeem",
    "Market/MarketInfo",
    "Market/MarketPurchase",
    "Market/MarketReset",
    "ConditionalCampaign/Info",
    "ConditionalCampaign/Challenge",
    "ConditionalCampaign/Clear",
};
static_assert(std::size(kPaths) == kLastContract - kFirstContract + 1, "a path for each call, up to kLastContract");

void ensureTrailingSlash(std::string& address) {
    if (!address.ends_with('/')) address += '/';
}

}  // namespace

UrlManager* UrlManager::instance() {
    static auto* const manager = new UrlManager;
    return manager;
}

bool UrlManager::init() {
    std::string address;
    if (!native::gatewayServerUrl(address)) {
        const utility::ConfigFile* config = utility::ConfigFile::create("config.json");
        if (!config) {
            LOG_INFO("ConfigFile::create() failed!");
            return false;
        }
        address = config->value("net/gateway_server", "");
    }
    if (address.empty()) {
        LOG_INFO("ConfigFile::gatewayServerAddress_.empty()!");
        return false;
    }
    ensureTrailingSlash(address);
    gatewayServerAddress_ = address;
    LOG_INFO("gatewayServerAddress_:%s", gatewayServerAddress_.c_str());
    return true;
}

const std::string& UrlManager::gatewayAddress() {
    if (gatewayServerAddress_.empty()) init();
    return gatewayServerAddress_;
}

void UrlManager::setGameServerAddress(const std::string& address) {
    gameServerAddress_ = address;
    ensureTrailingSlash(gameServerAddress_);
    LOG_INFO("gameServerAddress_:%s", gameServerAddress_.c_str());
}

std::string UrlManager::urlForContractWithServer(ContractId id, const std::string& serverAddress) {
    if (serverAddress.empty()) return "";  // the path alone would be parsed as a host name
    return serverAddress + contractNameForContract(id);
}

std::string UrlManager::contractNameForContract(ContractId id) {
    if (id >= kFirstContract && id <= kLastContract) return kPaths[id - kFirstContract];
    LOG_INFO("Can't find url for contract:%d", id);
    LOG_FAILED_ASSERTION();
    return "";
}

}  // namespace qorv::net::remote_api
