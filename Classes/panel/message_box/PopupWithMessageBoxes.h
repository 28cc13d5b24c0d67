#pragma once
#include "control/popup_panel/DefaultPanel.h"
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::panel::message_box {

/// Base class for popup views that can show message boxes.
template <class Self>
class PopupWithMessageBoxes : public control::popup_panel::PopupView<Self>, public MessageBoxContainer {
protected:
    PopupWithMessageBoxes() : MessageBoxContainer(this) {}
};

}  // namespace qorv::panel::message_box
