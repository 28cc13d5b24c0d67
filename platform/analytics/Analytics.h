// Fake analytics SDK. Instead of sending data, it records the calls, so that tests can check them (see Record.h).
#pragma once
#include <map>
#include <string>

using EventParameters = std::map<std::string, std::string>;

struct TDTalkingDataGA {
    static std::string getDeviceId();
    /// Reports an event. `parameters` may be null.
    static void onEvent(const char* name, const EventParameters* parameters);
};

/// Account data of the player, for the analytics service. `setAccount` selects the account to which the other functions
/// apply. It always returns the same object.
class TDAccount {
public:
    static TDAccount* setAccount(const char* id);
    void setAccountName(const char* name);
    void setLevel(int level);
    void setGameServer(const char* name);
};

struct TDMission {
    static void onBegin(const char* id);
    static void onCompleted(const char* id);
    static void onFailed(const char* id, const char* reason);
};

struct TDItem {
    static void onPurchase(const char* item, int count, double price);
    static void onUse(const char* item, int count);
};

/// Reports in-app purchases.
struct TDVirtualCurrency {
    static void onChargeRequest(const char* orderId, const char* iapId, double currencyAmount, const char* currencyType,
                                double virtualCurrencyAmount, const char* paymentType);
    static void onChargeSuccess(const char* orderId);
};
