// SoundPreloader: decodes sounds while its scene loads, so that the frame which first plays them is not a long one.
//   "SoundPreloader": { "sounds": [ "sounds/music/win" ] }
#include "engine/core/Game.h"
#include "engine/scene/Component.h"
#include "engine/sound/Sound.h"

namespace game {
namespace {

class SoundPreloader : public Component {
public:
    void Describe(Fields& f) override { f("sounds", m_sounds); }

    void OnAwake() override {
        for (auto& sound : m_sounds) sound->Load();
    }

private:
    std::vector<Ref<Sound>> m_sounds;
};

COMPONENT(SoundPreloader);

}  // namespace
}  // namespace game
