// NimbraPulse is armed by a first hit. The second makes it pop the bubbles of one colour, and then it is gone.
#pragma once
#include <vector>

#include "core/objects/Destroyable.h"
#include "engine/Forward.h"
#include "engine/core/Fields.h"

namespace game::objects {

class NimbraPulse : public Destroyable {
public:
    // This says where the colour comes from: its record, chance, the match that arms it, or the one that sets it off.
    ENUM_MEMBER(DestroyType, SetColor, RandomColor, FirstMatchColor, LastMatchColor)
    enum class State { Inert, Preactivation, Activation };

    void Describe(Fields& f) override;
    void OnStart() override;
    void OnReset() override;

    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override { AdvanceState(data.MatchIndex); }

    void OnBlast(const OnBlastData&) override { AdvanceState(/*matchIndex=*/-1); }

private:
    void AdvanceState(int matchIndex);
    // A negative index draws one of the level's colours.
    void SetMatchIndexByActivation(int matchIndex);

    DestroyType m_destroyType = DestroyType::SetColor;
    int m_destroyAmount = 0;    // Zero or less destroys all within the area.
    float m_destroyRadius = 0;  // Zero or less makes the visible level the area.
    Ref<SpriteRenderer> m_preactivationNotifier;
    std::vector<Ref<Sprite>> m_colorSprites;  // The first is for no colour, and the others follow by colour.
    State m_state = State::Inert;
};

}  // namespace game::objects
