#pragma once
#include "control/popup_panel/DefaultPanel.h"
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::panel::message_box {

/// Base of popup views that show message boxes over themselves.
template <class Self>
class PopupWithBoxes : public control::popup_panel::PopupView<Self>, public MessageBoxContainer {
protected:
    PopupWithBoxes() : MessageBoxContainer(this) {}
};

}  // namespace qorv::panel::message_box
