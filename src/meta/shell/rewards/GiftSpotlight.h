// GiftSpotlight presents the gifts of a reward one by one, large and with their names, before each goes to its place.
#pragma once
#include "engine/scene/Entity.h"

namespace game {
class ClipPlayer;
class RichText;
}  // namespace game

namespace game::records {
class IRewardItem;
}

namespace game::ui {
class LocalizedRichText;
}

namespace game::shell {

class GiftSpotlight : public Component {
public:
    void Describe(Fields& f) override;

    void Present(const Ref<Entity>& gift, const records::IRewardItem& item);
    void Release(bool atOnce);  // The gift goes back to the parent that it had before.

private:
    Routine CountUp(Ref<RichText> label, int amount);

    Ref<Entity> m_stand;  // The parent of the gift while it is presented.
    Ref<ui::LocalizedRichText> m_name;
    Ref<ClipPlayer> m_light;  // Its clips are "Show" and "Hide".
    Ref<Entity> m_gift, m_place;
    Ref<RichText> m_amount;
    std::string m_amountText;
    Vec2 m_scale;  // Of the gift in its place.
};

}  // namespace game::shell
