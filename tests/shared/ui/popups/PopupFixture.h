// A fixture for popups that use the game's real services and templates. A test binds its fakes in `BindFakes`.
#pragma once
#include "Support.h"
#include "engine/app/App.h"
#include "engine/render/Camera.h"
#include "engine/ui/Button.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/parameters/GameParametersBase.h"

namespace game {

class PopupFixture : public GameTest {
protected:
    virtual void BindFakes(Container&) {}

    void SetUp() override {
        GameTest::SetUp();
        app.emplace();
        Installer::Run("App", *Scenes::Services());
        BindFakes(*Scenes::Services());
        Scenes::Services()->Start();
        Entity::Make("Camera")->Add<Camera>();
    }

    template <class T> static Ref<T> Service() { return Scenes::Services()->Resolve<T>(); }

    static Ref<parameters::GameParameterData> ChangeParameters() {
        auto parameters = Service<parameters::GameParametersBase>();
        auto data = New<parameters::GameParameterData>(*parameters->Data());
        parameters->SetData(data);
        return data;
    }

    // Lets the topmost popup appear, and then clicks its button of that name.
    void Click(const std::string& button) {
        app->Run(0.5f);
        ui::PopupHost::GetVisiblePopups().back()->Owner()->FindDeep(button)->Find<Button>()->Click();
    }

    void PressBack() {
        app->Run(0.5f);
        app->Key("Back");
        app->Run(0.5f);
    }

    Action<> Note(const std::string& word) {
        return [this, word] { log += word + " "; };
    }

    std::optional<App> app;
    std::string log;
};

}  // namespace game
