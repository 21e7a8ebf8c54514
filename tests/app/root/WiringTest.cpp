// Builds every service and component as the real game does, so that a missing or rival binding fails here.
#include "Support.h"
#include "app/root/Application.h"
#include "engine/scene/Content.h"
#include "framework/runtime/StartUp.h"

namespace game::root {
namespace {

// Checks the bindings without playing: the tests make an Application and then ask the containers
// for their objects.
class WiringTest : public GameTest {
protected:
    // Makes a container below the game's services and runs the installers of one scene on it. The
    // scene itself is not loaded.
    static Ref<Container> ContextOf(const std::string& scene) {
        auto services = New<Container>(Scenes::Services());
        Installer::Run(scene, *services);
        return services;
    }
};

TEST_F(WiringTest, EveryServiceOfEveryContextCanBeMade) {
    Application game;
    EXPECT_NO_THROW(Scenes::Services()->MakeAll());
    // The part after the first slash names the scene, so "scenes/Demo" would become "Demo".
    for (auto& scene : Content::List(".json", "scenes"))
        EXPECT_NO_THROW(ContextOf(scene.substr(scene.find('/') + 1))->MakeAll()) << scene;
}

TEST_F(WiringTest, EveryComponentOfTheGameFindsItsServicesInSomeScene) {
    Application game;
    std::vector<Ref<Container>> contexts;
    for (auto& scene : Content::List(".json", "scenes"))
        contexts.push_back(ContextOf(scene.substr(scene.find('/') + 1)));

    for (auto& name : ComponentClass::Names()) {
        auto* type = ComponentClass::Find(name);
        // A class in an unnamed namespace carries this text in its type name and is passed over.
        if (std::string_view(type->Key()()).find("(anonymous namespace)") != std::string_view::npos) continue;
        std::string problem;
        auto canBeMade = [&](auto& context) {
            try {
                // The component was made only to try its constructor, so it is given up at once.
                MarkDestroyed(type->New(context.Get()).GetCell());
                // Only a BindingError means that this context does not fit and the next one is
                // tried. The last message is kept for the report.
                return true;
            } catch (const BindingError& e) { problem = e.what(); }
            return false;
        };
        // One fitting scene is enough, and any_of stops at the first.
        EXPECT_TRUE(std::ranges::any_of(contexts, canBeMade)) << problem;
    }
}

TEST_F(WiringTest, NoServiceThatNeedsInitIsLeftOutOfTheStartUp) {
    Application game;
    auto listed = runtime::StartUp::List(*Scenes::Services());
    for (auto& object : Scenes::Services()->MakeAll()) {
        auto service = object.As<runtime::IInitializable>();
        if (!service) continue;
        // Through this reference typeid yields the dynamic type, so the message names the concrete
        // service.
        auto& itself = *object;
        // Zero means that the service was forgotten, and two that it would be listed twice.
        EXPECT_EQ(std::ranges::count(listed, service), 1) << TypeName(typeid(itself)) << " needs one START_UP row";
    }
}

}  // namespace
}  // namespace game::root
