// Analytics SDK, which collects data on how the game is played. This implementation sends nothing: it only records the
// calls to it (see Record.h).
#pragma once
#include <map>
#include <string>

using EventParameters = std::map<std::string, std::string>;

struct TDTalkingDataGA {
    static std::string getDeviceId();
    /// Reports an event. `parameters` may be null.
    static void onEvent(const char* name, const EventParameters* parameters);
};

/// Reports the player's account. `setAccount` always returns the same object, which is never destroyed.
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

/// Reports purchases with real money.
struct TDVirtualCurrency {
    static void onChargeRequest(const char* orderId, const char* iapId, double currencyAmount, const char* currencyType,
                                double virtualCurrencyAmount, const char* paymentType);
    static void onChargeSuccess(const char* orderId);
};
