// ClipSound: lets a clip be heard. Its calls run "ClipSound.Play(\"ui/ui_infogram_card\")".
#include "audio/Core.h"
#include "engine/scene/Component.h"

namespace game::sound {
namespace {

class ClipSound : public Component {
public:
    void Describe(Fields& f) override { f.Operation("Play", this, &ClipSound::Play); }

    void Play(std::string name) { audio::Core::PostEvent(name); }
};

COMPONENT(ClipSound);

}  // namespace
}  // namespace game::sound
