#include "scene/activity/holywine/HolyWinePanel.h"

#include "Entity/Game/Activity/HolyWineDrinkData.pb.h"
#include "engine/Clock.h"
#include "net/contract/Activity.h"
#include "panel/ServerCall.h"
#include "scene/activity/ActivityDataManager.h"
#include "utility/Localization.h"

namespace qorv::scene::activity::holywine {

using net::remote_api::contract::game::activity::HolyWineDrink;
using pb::entity::game::activity::HolyWineDrinkActivity;
using utility::formatText;

LAYOUT_CLASS(HolyWineUi);

namespace {

std::string textFor(const HolyWineDrinkActivity::HolyWineDrinkTimespan& span) {
    return span.status() == HolyWineDrinkActivity::ALREADY_DRUNK
               ? utility::localizedString("WINE_IS_DRUNK")
               : formatText("PATTERN_WINE_HOURS", span.start_hour(), span.end_hour());
}

}  // namespace

void HolyWineUi::onLayoutLoaded() {
    unsigned index = 0;
    for (const auto* button : {&button1_, &button2_, &button3_})
        initWidget(*button, index++, [this](unsigned tapped) { safeCallFunction(buttonClickedCallback, tapped); });
}

void HolyWineUi::refresh() {
    const auto& hours = ActivityDataManager::instance().holyWineActivity().activity_time_spans();
    const Owned<engine::TextLabel>* const labels[] = {&hoursLabel1_, &hoursLabel2_, &hoursLabel3_};
    int index = 0;
    for (const auto* button : {&button1_, &button2_, &button3_}) {
        const bool isOffered = index < hours.size();
        (*button)->setAvailable(isOffered && available(unsigned(index)));
        (*labels[index])->setText(isOffered ? textFor(hours[index]) : "");
        ++index;
    }
}

bool HolyWineUi::available(unsigned index) {
    const auto& hours = ActivityDataManager::instance().holyWineActivity().activity_time_spans();
    if (int(index) >= hours.size()) {
        LOG_INFO("Out of bounding!");
        return false;
    }
    const auto& span = hours[int(index)];
    if (span.status() == HolyWineDrinkActivity::ALREADY_DRUNK) return false;
    const auto hour = unsigned(engine::localTime().tm_hour);
    return span.start_hour() <= hour && hour < span.end_hour();
}

// --- HolyWinePanel

bool HolyWinePanel::init() {
    if (!HubPanel::init()) return false;
    view()->buttonClickedCallback = [this](unsigned index) { onButtonClicked(index); };
    return true;
}

void HolyWinePanel::onButtonClicked(unsigned index) {
    // The time slot for drinking may have ended while the panel was open.
    if (HolyWineUi::available(index))
        panel::callServer(this, "DRINKING_HOLY_WINE", &HolyWinePanel::handleHolyWineDrink, {});
    else
        showNotification(utility::localizedString("HOLY_WINE_DRINK_NOT_AVAILABLE"));
}

void HolyWinePanel::handleHolyWineDrink(const HolyWineDrink& answer) {
    ActivityDataManager::instance().setHolyWineActivity(answer.result().holy_wine_drink_activity());
    refresh();
    showNotification(formatText("DRINKING_HOLY_WINE_SUCCESSED", answer.result().recovered_energy()));
}

}  // namespace qorv::scene::activity::holywine
