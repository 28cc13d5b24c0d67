#include "java/ShownText.h"

#include "engine/Director.h"
#include "engine/Text.h"

namespace engine {

TextLabel* findShownText(const std::string& text) { return findShownText(Director::instance().runningScene(), text); }

TextLabel* findShownText(Node* root, const std::string& text) {
    if (!root || !root->isVisible() || root->opacity() == 0) return nullptr;
    auto* const label = dynamic_cast<TextLabel*>(root);
    if (label && label->text().find(text) != std::string::npos) return label;
    const auto& children = root->children();
    for (auto child = children.rbegin(); child != children.rend(); ++child)
        if (TextLabel* const found = findShownText(*child, text)) return found;
    return nullptr;
}

}  // namespace engine
