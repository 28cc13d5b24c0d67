#include "control/WearerLabel.h"

#include "Entity/Game/UserData/Hero.pb.h"
#include "user_data/HeroData.h"

void qorv::control::WearerLabel::showWearer(const user_data::HeroData* hero) {
    equippedNode_->setVisible(hero != nullptr);
    if (!hero) return;
    const auto& row = hero->information();
    nameLabel_->setName(row.title(), row.name(), row.quality());
}
