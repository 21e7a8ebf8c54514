// GameParameters holds the shipped parameters until the remote configuration replaces them as a whole.
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "framework/runtime/StartUp.h"
#include "platform/config/AppConfigManager.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::config {

using parameters::GameParameterData;
using parameters::GameParametersBase;

class GameParameters : public GameParametersBase,
                       public runtime::IInitializableWithInit,
                       public runtime::IConfigContainer {
public:
    bool AppConfigLoaded = false;

    // An asset has no injected fields, so it looks the facade up.
    void Init() override {
        if (std::exchange(m_isInit, true)) return;
        m_osprinServices = Scenes::Services()->Resolve<contracts::IOsprinServices>();
        m_osprinServices->OnAppConfigFetched().Add(this, &GameParameters::OnAppConfigLoaded);
    }

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override {
        if (m_osprinServices) m_osprinServices->OnAppConfigFetched().Remove(this, &GameParameters::OnAppConfigLoaded);
        AppConfigLoaded = m_isInit = false;
    }

    runtime::IConfigurable& Configurable() override { return const_cast<GameParameterData&>(*Data()); }

private:
    void OnAppConfigLoaded() {
        if (auto section = m_osprinServices->ConfigSection<GameParameterData>("GameParameterData")) SetData(section);
        AppConfigLoaded = true;
    }

    bool m_isInit = false;
    Ref<contracts::IOsprinServices> m_osprinServices;
};

CONFIG_ASSET(GameParameters);

static void InstallGameParameters(Container& c) {
    auto asset = [](Container&) { return Assets::Get<GameParameters>("config/GameParameters"); };
    c.TransientFrom<GameParameters, GameParametersBase>(asset);
}

INSTALLER("App", InstallGameParameters);
START_UP(2, GameParameters);
APP_CONFIG_SECTION("GameParameterData", GameParameterData);

}  // namespace game::config
