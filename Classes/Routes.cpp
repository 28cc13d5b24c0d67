#include "Routes.h"

#include "utility/Logger.h"

namespace qorv::routes {

void toTitle() { LOG_INFO("not built yet"); }
void pushCharge() { LOG_INFO("not built yet"); }

}  // namespace qorv::routes
