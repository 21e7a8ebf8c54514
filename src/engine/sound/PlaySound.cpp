// Sounds without code:  "PlaySound": { "event": "music/level" }   each time the object appears; a loop ends with it.
//   A control may name any event, too:  "onClick": [ "PlaySound.Post(ui/ui_select)" ]
#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "engine/sound/Audio.h"

namespace game {

class PlaySound : public Component {
public:
    void Describe(Fields& f) override {
        f("event", m_event);
        f.Operation("Post", this, &PlaySound::Post);
    }

    void OnEnabled() override { Post(m_event); }

    void Post(std::string event) { Audio::PostEvent(event, Owner()); }

private:
    std::string m_event;
};

COMPONENT(PlaySound);

}  // namespace game
