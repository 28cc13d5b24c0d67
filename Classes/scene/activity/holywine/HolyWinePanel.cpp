/*
 * Offers wine in up to three daily time slots and credits the player with energy through a server
 * call. Slots come from `ActivityDataManager`, and a button's index is also the index of its slot,
 * from the view through to the click handler. `HolyWineUi::available` decides both how a button
 * looks and whether a click is sent on, so the two follow the same rule. After a successful call,
 * the response replaces the stored slots and the view is drawn again from them.
 */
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

// Once the wine is drunk, a notice takes the place of the slot's hours.
std::string timeSlotText(const HolyWineDrinkActivity::HolyWineDrinkTimespan& timeSlot) {
    return timeSlot.status() == HolyWineDrinkActivity::ALREADY_DRUNK
               ? utility::localizedString("WINE_IS_DRUNK")
               : formatText("PATTERN_WINE_HOURS", timeSlot.start_hour(), timeSlot.end_hour());
}

}  // namespace

void HolyWineUi::onLayoutLoaded() {
    unsigned index = 0;
    // The order of this list gives the buttons the indexes 0, 1 and 2. It must match the order in
    // `refresh`, or a click would act on another slot than the one shown.
    for (const auto* button : {&button1_, &button2_, &button3_})
        initWidget(*button, index++,
                   [this](unsigned timeSlotIndex) { safeCallFunction(buttonClickedCallback, timeSlotIndex); });
}

void HolyWineUi::refresh() {
    const auto& timeSlots = ActivityDataManager::instance().holyWineActivity().activity_time_spans();
    engine::TextLabel* const labels[] = {hoursLabel1_.get(), hoursLabel2_.get(), hoursLabel3_.get()};
    int index = 0;
    for (ActionButton* const button : {button1_.get(), button2_.get(), button3_.get()}) {
        // There may be fewer slots than buttons. With two slots, the third button is unavailable
        // and its label is empty. Slots beyond the third aren't shown.
        const bool hasTimeSlot = index < timeSlots.size();
        button->setAvailable(hasTimeSlot && available(unsigned(index)));
        labels[index]->setText(hasTimeSlot ? timeSlotText(timeSlots[index]) : "");
        ++index;
    }
}

// Static and based on shared data alone, so the panel can check a slot without going through the
// view.
bool HolyWineUi::available(unsigned timeSlotIndex) {
    const auto& timeSlots = ActivityDataManager::instance().holyWineActivity().activity_time_spans();
    if (int(timeSlotIndex) >= timeSlots.size()) {
        LOG_INFO("Out of bounding!");
        return false;
    }
    const auto& timeSlot = timeSlots[int(timeSlotIndex)];
    if (timeSlot.status() == HolyWineDrinkActivity::ALREADY_DRUNK) return false;
    const auto currentHour = unsigned(engine::localTime().tm_hour);
    // The start hour is included and the end hour isn't. A slot from 12 to 14 is open from 12:00
    // to 13:59, and one that ends at 24 lasts until midnight, since `tm_hour` is 23 at most in the
    // last hour.
    return timeSlot.start_hour() <= currentHour && currentHour < timeSlot.end_hour();
}

// --- HolyWinePanel

bool HolyWinePanel::init() {
    if (!HubPanel::init()) return false;
    view()->buttonClickedCallback = [this](unsigned timeSlotIndex) { onButtonClicked(timeSlotIndex); };
    return true;
}

void HolyWinePanel::onButtonClicked(unsigned timeSlotIndex) {
    // Check again: the time slot may have ended while the panel was open.
    if (HolyWineUi::available(timeSlotIndex))
        panel::callServer(this, "DRINKING_HOLY_WINE", &HolyWinePanel::handleHolyWineDrink, {});
    else
        showNotification(utility::localizedString("HOLY_WINE_DRINK_NOT_AVAILABLE"));
}

void HolyWinePanel::handleHolyWineDrink(const HolyWineDrink& response) {
    // Store the response first: `refresh` reads the slots from the manager and would otherwise
    // still offer the wine just drunk.
    ActivityDataManager::instance().setHolyWineActivity(response.result().holy_wine_drink_activity());
    refresh();
    showNotification(formatText("DRINKING_HOLY_WINE_SUCCESSED", response.result().recovered_energy()));
}

}  // namespace qorv::scene::activity::holywine
