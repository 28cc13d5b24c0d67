#include "analytics/Analytics.h"

#include <sstream>

#include "analytics/Record.h"

namespace analytics {
namespace {

constexpr std::size_t kMaxRecordedCalls = 1000;

std::vector<std::string>& recordedCalls() {
    static auto* const instance = new std::vector<std::string>;
    return *instance;
}

template <class... Arguments>
void recordCall(const char* functionName, const Arguments&... arguments) {
    std::ostringstream line;
    line << functionName;
    ((line << ' ' << arguments), ...);
    if (recordedCalls().size() == kMaxRecordedCalls) recordedCalls().erase(recordedCalls().begin());
    recordedCalls().push_back(line.str());
}

}  // namespace

const std::vector<std::string>& calls() { return recordedCalls(); }
void clearCalls() { recordedCalls().clear(); }

}  // namespace analytics

using analytics::recordCall;

std::string TDTalkingDataGA::getDeviceId() { return "sandbox-device"; }

void TDTalkingDataGA::onEvent(const char* name, const EventParameters* parameters) {
    std::string parameterText;
    if (parameters)
        for (const auto& [key, value] : *parameters) parameterText += ' ' + key + '=' + value;
    recordCall("onEvent", name + parameterText);
}

TDAccount* TDAccount::setAccount(const char* id) {
    static TDAccount account;
    recordCall("setAccount", id);
    return &account;
}

void TDAccount::setAccountName(const char* name) { recordCall("setAccountName", name); }
void TDAccount::setLevel(int level) { recordCall("setLevel", level); }
void TDAccount::setGameServer(const char* name) { recordCall("setGameServer", name); }
void TDMission::onBegin(const char* id) { recordCall("onBegin", id); }
void TDMission::onCompleted(const char* id) { recordCall("onCompleted", id); }
void TDMission::onFailed(const char* id, const char* reason) { recordCall("onFailed", id, reason); }
void TDItem::onPurchase(const char* item, int count, double price) { recordCall("onPurchase", item, count, price); }
void TDItem::onUse(const char* item, int count) { recordCall("onUse", item, count); }

void TDVirtualCurrency::onChargeRequest(const char* orderId, const char* iapId, double currencyAmount,
                                        const char* currencyType, double virtualCurrencyAmount,
                                        const char* paymentType) {
    recordCall("onChargeRequest", orderId, iapId, currencyAmount, currencyType, virtualCurrencyAmount, paymentType);
}

void TDVirtualCurrency::onChargeSuccess(const char* orderId) { recordCall("onChargeSuccess", orderId); }
