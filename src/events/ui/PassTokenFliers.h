// PassTokenFliers flies the tokens that a level has brought into the banner of a pass. It also lets the tokens and
// doublers that other screens give away land there.
//   m_fliers->Register({.tokenId = "SeasonPassToken", .target = banner, .onToken = ..., .onDoubler = ...});
//   co_await m_fliers->Fly({.icon = token, .from = shown, .to = pass->score, .onLanded = {this, &Host::ShowScore}});
#pragma once
#include "engine/scene/Entity.h"
#include "foundation/records/RewardDisplay.h"
#include "shared/Forward.h"

namespace game::events {

class PassTokenFliers : public Component {
public:
    struct Targets {
        std::string tokenId;
        Ref<Entity> target;  // Where they land.
        Action<> onToken, onDoubler;
    };

    struct Flight {
        Ref<Sprite> icon;
        Ref<Entity> target;
        int from = 0, to = 0;                        // The scores that the banner shows before and after it.
        Action<int> onLanded;                        // With the score to show now. The last call brings the exact one.
        std::string sound = "ui/ui_eventitem_gain";  // Plays with each landing.
    };

    struct Batch {
        int fliers = 0, scorePerFlier = 0;
    };

    static Batch CalculateFlyerBatch(int scoreDelta);  // There are five fliers at most.

    void Describe(Fields& f) override;
    void OnDisabled() override;

    void Register(const Targets& targets);
    void Unregister();

    bool IsAnyOnItsWay() const;  // From another screen to the banner.

    Routine Fly(Flight flight);  // It ends when the last token has landed, or when LandAll was called.
    void LandAll();              // Shows the last score at once, as when a popup covers the banner.

    bool IsFlying() const { return m_left > 0; }

private:
    using Definition = Ref<records::RewardObjectTargetDefinition>;

    void Launch(const Flight& flight, int score, int number);
    void OnLanded(int score, int number);

    Ref<ui::RewardObjectFloater> m_flyerTemplate;
    Ref<Entity> m_flyerStartPosition, m_flyerParent;

    Definition m_tokens, m_doublers;
    int m_left = 0, m_number = 0;  // The number changes when LandAll ends a flight.
    Flight m_flight;
    Inject<ui::RewardObjectTargets> m_targets;
};

}  // namespace game::events
