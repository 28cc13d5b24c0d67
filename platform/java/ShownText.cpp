#include "java/ShownText.h"

#include "engine/Director.h"
#include "engine/Text.h"

namespace engine {
namespace {

TextLabel* findBelow(Node* node, const std::string& text) {
    if (!node || !node->isVisible() || node->opacity() == 0) return nullptr;
    auto* const label = dynamic_cast<TextLabel*>(node);
    if (label && label->text().find(text) != std::string::npos) return label;
    const auto& children = node->children();
    for (auto child = children.rbegin(); child != children.rend(); ++child)
        if (TextLabel* const found = findBelow(*child, text)) return found;
    return nullptr;
}

}  // namespace

TextLabel* findShownText(const std::string& text) { return findBelow(Director::instance().runningScene(), text); }

}  // namespace engine
