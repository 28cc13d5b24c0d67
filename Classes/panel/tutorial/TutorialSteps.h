// The tutorial steps. Each step has its own type.
#pragma once
#include "panel/tutorial/TutorialUi.h"

namespace qorv::panel::tutorial {

using TutorialUi_step1 = TutorialStep<'1'>;
using TutorialUi_step2 = TutorialStep<'2'>;
using TutorialUi_step3 = TutorialStep<'3'>;
using TutorialUi_step4 = TutorialStep<'4'>;
using TutorialUi_step5 = TutorialStep<'5'>;
using TutorialUi_step6 = TutorialStep<'6'>;
using TutorialUi_step7 = TutorialStep<'7'>;
using TutorialUi_step8 = TutorialStep<'8'>;
using TutorialUi_step9 = TutorialStep<'9'>;
using TutorialUi_step10 = TutorialStep<'1', '0'>;
using TutorialUi_step11 = TutorialStep<'1', '1'>;
using TutorialUi_step12 = TutorialStep<'1', '2'>;
using TutorialUi_step13 = TutorialStep<'1', '3'>;
using TutorialUi_step14 = TutorialStep<'1', '4'>;
using TutorialUi_step15 = TutorialStep<'1', '5'>;
using TutorialUi_step16 = TutorialStep<'1', '6'>;
using TutorialUi_step17 = TutorialStep<'1', '7'>;
using TutorialUi_step18 = TutorialStep<'1', '8'>;
using TutorialUi_step19 = TutorialStep<'1', '9'>;
using TutorialUi_step20 = TutorialStep<'2', '0'>;
using TutorialUi_step21 = TutorialStep<'2', '1'>;
using TutorialUi_step22 = TutorialStep<'2', '2'>;
using TutorialUi_step23 = TutorialStep<'2', '3'>;
using TutorialUi_step24 = TutorialStep<'2', '4'>;
using TutorialUi_step25 = TutorialStep<'2', '5'>;
using TutorialUi_step26 = TutorialStep<'2', '6'>;
using TutorialUi_step27 = TutorialStep<'2', '7'>;
using TutorialUi_step28 = TutorialStep<'2', '8'>;
using TutorialUi_step29 = TutorialStep<'2', '9'>;
using TutorialUi_step30 = TutorialStep<'3', '0'>;
using TutorialUi_step31 = TutorialStep<'3', '1'>;
using TutorialUi_step32 = TutorialStep<'3', '2'>;
using TutorialUi_step33 = TutorialStep<'3', '3'>;
using TutorialUi_step34 = TutorialStep<'3', '4'>;
using TutorialUi_step35 = TutorialStep<'3', '5'>;
using TutorialUi_step36 = TutorialStep<'3', '6'>;
using TutorialUi_step37 = TutorialStep<'3', '7'>;
using TutorialUi_step38 = TutorialStep<'3', '8'>;
using TutorialUi_step39 = TutorialStep<'3', '9'>;
using TutorialUi_step40 = TutorialStep<'4', '0'>;
using TutorialUi_step41 = TutorialStep<'4', '1'>;
using TutorialUi_step42 = TutorialStep<'4', '2'>;
using TutorialUi_step43 = TutorialStep<'4', '3'>;
using TutorialUi_step44 = TutorialStep<'4', '4'>;
using TutorialUi_step45 = TutorialStep<'4', '5'>;
using TutorialUi_step46 = TutorialStep<'4', '6'>;
using TutorialUi_step47 = TutorialStep<'4', '7'>;
using TutorialUi_step48 = TutorialStep<'4', '8'>;
using TutorialUi_step49 = TutorialStep<'4', '9'>;
using TutorialUi_step50 = TutorialStep<'5', '0'>;
using TutorialUi_step51 = TutorialStep<'5', '1'>;
using TutorialUi_step52 = TutorialStep<'5', '2'>;
using TutorialUi_step53 = TutorialStep<'5', '3'>;
using TutorialUi_step54 = TutorialStep<'5', '4'>;
using TutorialUi_step55 = TutorialStep<'5', '5'>;
using TutorialUi_step55_1 = TutorialStep<'5', '5', '_', '1'>;
using TutorialUi_step56 = TutorialStep<'5', '6'>;
using TutorialUi_step57 = TutorialStep<'5', '7'>;
using TutorialUi_step58 = TutorialStep<'5', '8'>;
using TutorialUi_step59 = TutorialStep<'5', '9'>;

}  // namespace qorv::panel::tutorial
