#include "analytics/Analytics.h"

#include <sstream>

#include "analytics/Record.h"

namespace analytics {
namespace {

constexpr std::size_t kCallsKept = 1000;

std::vector<std::string>& record() {
    static auto* const lines = new std::vector<std::string>;
    return *lines;
}

template <class... Arguments>
void note(const char* call, const Arguments&... arguments) {
    std::ostringstream line;
    line << call;
    ((line << ' ' << arguments), ...);
    if (record().size() == kCallsKept) record().erase(record().begin());
    record().push_back(line.str());
}

}  // namespace

const std::vector<std::string>& calls() { return record(); }
void forgetCalls() { record().clear(); }

}  // namespace analytics

using analytics::note;

std::string TDTalkingDataGA::getDeviceId() { return "sandbox-device"; }

void TDTalkingDataGA::onEvent(const char* name, const EventParameters* parameters) {
    std::string texts;
    if (parameters)
        for (const auto& [key, value] : *parameters) texts += ' ' + key + '=' + value;
    note("onEvent", name + texts);
}

TDAccount* TDAccount::setAccount(const char* id) {
    static TDAccount account;
    note("setAccount", id);
    return &account;
}

void TDAccount::setAccountName(const char* name) { note("setAccountName", name); }
void TDAccount::setLevel(int level) { note("setLevel", level); }
void TDAccount::setGameServer(const char* name) { note("setGameServer", name); }
void TDMission::onBegin(const char* id) { note("onBegin", id); }
void TDMission::onCompleted(const char* id) { note("onCompleted", id); }
void TDMission::onFailed(const char* id, const char* reason) { note("onFailed", id, reason); }
void TDItem::onPurchase(const char* item, int count, double price) { note("onPurchase", item, count, price); }
void TDItem::onUse(const char* item, int count) { note("onUse", item, count); }

void TDVirtualCurrency::onChargeRequest(const char* orderId, const char* iapId, double currencyAmount,
                                        const char* currencyType, double virtualCurrencyAmount,
                                        const char* paymentType) {
    note("onChargeRequest", orderId, iapId, currencyAmount, currencyType, virtualCurrencyAmount, paymentType);
}

void TDVirtualCurrency::onChargeSuccess(const char* orderId) { note("onChargeSuccess", orderId); }
