// Tracks the experience books that the player gives to heroes and calculates the heroes' new levels. The server
// receives all used books in a single request when the player leaves the scene.
#pragma once
#include "user_data/HeroGrowth.h"
#include "user_data/ItemData.h"

namespace qorv::pb::entity::game::user_data {
class HeroExpItemUseRecord;
}

namespace qorv::scene::hero {

class TapHeroModel {
public:
    struct Entry {
        std::shared_ptr<user_data::HeroData> hero;
        std::uint32_t itemUsed = 0;    // number of books that the player has given to the hero
        user_data::HeroGrowth growth;  // level and experience including these books
    };
    using Records = std::vector<pb::entity::game::user_data::HeroExpItemUseRecord>;

    void init(const std::shared_ptr<user_data::ItemData>& book,
              const user_data::RecordList<user_data::HeroData>& heroes);
    const std::vector<Entry>& entries() const { return entries_; }
    /// Returns the number of books left.
    std::uint32_t itemCount() const { return remainingBooks_; }
    /// Returns whether the hero can receive another book.
    bool isEntryIncresable(std::size_t entryIndex) const {
        return remainingBooks_ > 0 && entries_[entryIndex].growth.isBelowMaxLevel();
    }
    /// Gives one book to a hero. Does nothing if no books are left, or if the hero can't gain more experience.
    void increaseExperience(std::size_t entryIndex);

    /// Returns whether the player has given any books to heroes.
    bool isChanged() const;
    /// Returns how many books each hero has received. Omits heroes without books.
    Records serialize() const;

private:
    std::vector<Entry> entries_;
    std::weak_ptr<user_data::ItemData> experienceBook_;
    std::uint32_t remainingBooks_ = 0;
    std::uint32_t experiencePerBook_ = 0;
};

}  // namespace qorv::scene::hero
