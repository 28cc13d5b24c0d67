// Base classes for scenes that upgrade a hero, a skill or a piece of equipment step by step. A popup shows the result
// of each step.
#pragma once
#include "control/popup_panel/DefaultPanel.h"
#include "scene/ViewScene.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"

namespace qorv::scene {

inline constexpr int kResultClosed = 10;  // close reason of the result popup

/// View of the popup that shows the result of an upgrade step. Any touch closes it.
template <class Self>
class UpgradeResultUi : public control::popup_panel::PopupView<Self, kResultClosed> {
public:
    void onEnterTransitionFinished() override {
        control::popup_panel::PopupView<Self, kResultClosed>::onEnterTransitionFinished();
        if (hasSucceeded()) utility::SoundManager::instance().playUiEffect(utility::SoundManager::kUpgrade);
    }

protected:
    virtual bool hasSucceeded() const { return true; }
};

/// Base class for scenes in which the player upgrades something step by step. After the last possible step, a message
/// says that the maximum level has been reached, and the player returns to the previous scene.
template <class Ui, class ResultUi>
class StepwiseUpgradeScene : public ViewScene<Ui> {
public:
    explicit StepwiseUpgradeScene(GameScene::Ident ident) : ViewScene<Ui>(ident) { this->releaseUnusedResources(); }

protected:
    virtual bool maxLevelReached() const = 0;
    virtual void goBack() = 0;

    bool createResultPanel() {
        return this->createPopup(resultPanel_, &StepwiseUpgradeScene::onResultClosed, "result panel");
    }
    template <class Result>
    void showResult(const Result& result) {
        resultPanel_->view()->setResult(result);
        this->addChild(resultPanel_.get());
    }
    virtual void onResultClosed(int) {
        if (!maxLevelReached()) return;
        auto* const box = this->showConfirmMessageBox(utility::localizedString("MAX_LEVEL_REACHED"));
        if (box) box->setButtons("CONFIRM", nullptr, [this](auto) { goBack(); });
    }

private:
    Owned<control::popup_panel::DefaultPanel<ResultUi, TouchPriority::kPopups>> resultPanel_;
};

}  // namespace qorv::scene
