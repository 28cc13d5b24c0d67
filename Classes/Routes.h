// The one list of ways into scenes. Plain functions, each defined beside its scene, so that any code can lead there
// without knowing it. What is not built yet stands in Routes.cpp: it logs, and the screen stays.
#pragma once

namespace qorv::routes {

/// The title, by way of the loading scene: the player logs in again.
void toTitle();
/// The same without the fade, for when the channel has logged the player out.
void toTitleAtOnce();
/// Hands the new channel account to the title, if it is shown.
bool switchAccountInTitle(bool ok);
/// The top-up scene, on top of the current one.
void pushCharge();

}  // namespace qorv::routes
