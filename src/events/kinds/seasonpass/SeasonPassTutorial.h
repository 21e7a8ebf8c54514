// Explains the track to a player who opens a season pass for the first time. It darkens the screen around the first
// tier.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Entity.h"

namespace game::events::seasonpass {

class SeasonPassReward;

class SeasonPassTutorial : public Component {
public:
    void Describe(Fields& f) override;

    // It ends with a tap. If the first gift can be claimed, that tap takes it.
    Routine Explain(Ref<SeasonPassReward> first);

private:
    Ref<Entity> m_overlay, m_finger, m_firstPanel;
    Ref<Button> m_fullScreenButton;
};

}  // namespace game::events::seasonpass
