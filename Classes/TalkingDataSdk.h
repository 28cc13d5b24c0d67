// Sends events to the analytics SDK. Event names and keys are in Chinese, because they appear in the analytics reports.
// Don't change them: new data would no longer match earlier data.
#pragma once
#include <cstdint>
#include <map>
#include <string>

#include "utility/Singleton.h"

class TDAccount;

namespace qorv {

class TalkingDataSdk : public utility::Singleton<TalkingDataSdk> {
public:
    // The player's account. `setName`, `setLevel` and `setGameServer` have no effect before `init`.
    void init();
    void setAccount(const char* id);
    void setName(const char* name);
    void setLevel(std::uint32_t level);
    void setGameServer(const char* name);

    // Campaign stages. `id` is the stage's class ID.
    void campaignBegan(const char* id);
    void campaignCompleted(const char* id);
    void campaignFailed(const char* id, const char* reason);
    void campaignFinished(const char* id, bool success, const char* reason);

    // Items and payments.
    void purchaseItemFinished(std::uint32_t itemClassId, std::uint32_t count);
    void itemUseFinished(std::uint32_t itemClassId, std::uint32_t count);
    void chargeRequested(const char* orderId, const char* payIdText, double price);
    void chargeFinished(const char* orderId);

    /// Reports that the player has drawn heroes. `type` is the type of the draw, from 1 to 6, or 0 if unknown.
    void drawHeroFinished(int type);

    // Content and client updates.
    void contentUpdateBegan(std::uint32_t version);
    void contentUpdateFinished(std::uint32_t version);
    void contentUpdateFailed(std::uint32_t version, int progress);
    void clientUpdateBegan(std::uint32_t major, std::uint32_t minor, std::uint32_t build);
    void clientUpdateFinished(std::uint32_t major, std::uint32_t minor, std::uint32_t build);
    void clientUpdateFailed(std::uint32_t major, std::uint32_t minor, std::uint32_t build, int progress);

    // Server calls. Calls whose `level` is above `eventLevel_` aren't reported. The variadic arguments are key-value
    // pairs of strings, terminated by a null pointer.
    void contractInvokeBegan(int level, const char* name, ...);
    void contractInvokeFinished(int level, const char* name);
    void contractInvokeFailed(int level, const char* name, const char* reason, ...);

    void onEventForName(const char* name, const char* key, std::uint32_t value);

private:
    TDAccount* account_ = nullptr;
    int eventLevel_ = 3;
};

}  // namespace qorv
