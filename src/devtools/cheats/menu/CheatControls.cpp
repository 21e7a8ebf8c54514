// Puts the developers' controls on the home screen and into levels, if the game was started with --cheats.
#include "devtools/cheats/menu/CheatPopups.h"
#include "engine/core/Game.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Scene.h"
#include "foundation/records/Display.h"
#include "shared/parameters/BuildConfig.h"

namespace game::devtools {
namespace {

class CheatControls : public Object, public IInitialize {
public:
    void Initialize() override { Signals::Connect<SceneLoaded>(this, &CheatControls::OnSceneLoaded); }

private:
    void OnSceneLoaded(SceneLoaded& loaded) {
        if (!m_console) {
            m_console = Instantiate(Assets::Get<Entity>("devtools/cheats/LogConsole"), nullptr, Scenes::Services());
            Scenes::Keep(m_console);
        }
        auto& name = loaded.scene->Name();
        if (name != "DezeroRava" && name != "CoreLevel") return;
        Instantiate(Assets::Get<Entity>("devtools/cheats/Controls"), loaded.scene->Top(), loaded.scene->Services());
    }

    Ref<Entity> m_console;
};

void InstallCheats(Container& c) {
    if (!parameters::BuildConfig::Cheats) return;
    c.Single<CheatControls>();
    c.Single<records::CoreModifierCheats>();
    c.Single<records::WinStreakVersion2Cheats>();
}

INSTALLER("App", InstallCheats);

}  // namespace
}  // namespace game::devtools
