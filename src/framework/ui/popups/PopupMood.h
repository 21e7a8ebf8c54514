// PopupMood: whether a popup brings trouble, a gift or anything else shows at once in its frame.
//   { "name": "Panel", "PopupMood": { "mood": "Trouble" } }      The looks are in content/ui/kit/Popup.json.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Entity.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

class PopupMood : public runtime::SceneBehaviour {
public:
    ENUM_MEMBER(Mood, Calm, Trouble, Gift)  // A calm popup keeps what its template says.

    struct Look {
        PopupMood::Mood Mood = Mood::Calm;
        Ref<Sprite> Frame, Ribbon;
        Color TitleEdge;
        Ref<Entity> Behind;  // Optional: a template that is put behind the panel.

        void Describe(Fields& f) {
            f("mood", Mood)("frame", Frame)("ribbon", Ribbon)("titleEdge", TitleEdge)("behind", Behind);
        }
    };

    void Describe(Fields& f) override;
    void OnAwake() override;
    void SetMood(Mood mood);  // For a popup whose news can be good or bad. It is called once.

private:
    Mood m_mood = Mood::Calm;
    std::vector<Look> m_looks;
    Ref<Image> m_ribbon;
    Ref<RichText> m_title;
};

}  // namespace game::ui
