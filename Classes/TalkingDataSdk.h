// The one place that tells the analytics SDK how the game is played. The names and keys of its events are read by
// people: they are Chinese, and stay as they are.
#pragma once
#include <cstdint>
#include <map>
#include <string>

#include "utility/Singleton.h"

class TDAccount;

namespace qorv {

class TalkingDataSdk : public utility::Singleton<TalkingDataSdk> {
public:
    // The account. Nothing is told before `init`.
    void init();
    void setAccount(const char* id);
    void setName(const char* name);
    void setLevel(std::uint32_t level);
    void setGameServer(const char* name);

    // Campaign levels.
    void campaignBegan(const char* id);
    void campaignCompleted(const char* id);
    void campaignFailed(const char* id, const char* reason);
    void campaignFinished(const char* id, bool success, const char* reason);

    // Items and top-ups.
    void purchaseItemFinished(std::uint32_t itemClassId, std::uint32_t count);
    void itemUseFinished(std::uint32_t itemClassId, std::uint32_t count);
    void chargeRequested(const char* orderId, const char* payIdText, double price);
    void chargeFinished(const char* orderId);

    /// 1 to 6 are the ways to draw; 0 is unknown.
    void drawHeroFinished(int type);

    // Updates.
    void contentUpdateBegan(std::uint32_t version);
    void contentUpdateFinished(std::uint32_t version);
    void contentUpdateFailed(std::uint32_t version, int progress);
    void clientUpdateBegan(std::uint32_t major, std::uint32_t minor, std::uint32_t build);
    void clientUpdateFinished(std::uint32_t major, std::uint32_t minor, std::uint32_t build);
    void clientUpdateFailed(std::uint32_t major, std::uint32_t minor, std::uint32_t build, int progress);

    // Calls of the server. Those above `eventLevel_` leave no trace. Behind the fixed arguments stand pairs of texts,
    // key and value, ended by a null pointer.
    void contractInvokeBegan(int level, const char* name, ...);
    void contractInvokeFinished(int level, const char* name);
    void contractInvokeFailed(int level, const char* name, const char* reason, ...);

    void onEventForName(const char* name, const char* key, std::uint32_t value);

private:
    TDAccount* account_ = nullptr;
    int eventLevel_ = 3;
};

}  // namespace qorv
