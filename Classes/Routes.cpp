#include "Routes.h"

#include "utility/Logger.h"

namespace qorv::routes {

void toTitle() { LOG_INFO("not built yet"); }
void toTitleAtOnce() { LOG_INFO("not built yet"); }
bool switchAccountInTitle(bool) { return false; }
void pushCharge() { LOG_INFO("not built yet"); }

}  // namespace qorv::routes
