/*
 * Carries scenes from request to end and ticks their services. Load and Unload just queue; Step
 * ends the unloaded scenes, builds each requested one, and calls Begin to show it unless the load
 * is held. s_scenes lists the shown scenes with "Kept" in front; All and Active make the first
 * ones on demand. The searches and NumberTree go through the scenes in list order.
 */
#include "engine/scene/Scene.h"

#include "engine/core/Statics.h"
#include "engine/core/Time.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Frame.h"

namespace game {
namespace {
std::vector<Ref<Scene>> s_scenes;  // The first one holds what survives loads.
Ref<Scene> s_active;
Ref<Container> s_services;
std::vector<Ref<SceneLoad>> s_loads;
std::vector<Ref<Scene>> s_unloads;
}  // namespace

Scene::Scene(std::string name, Ref<Container> services) : m_name(std::move(name)), m_services(std::move(services)) {
    m_top = New<Entity>(m_name);
    SetOwned(m_top.GetCell());
}

const Ref<Container>& Scenes::Services() {
    if (!s_services) {
        s_services = New<Container>();
        SetOwned(s_services.GetCell());
    }
    return s_services;
}

// The scene is not listed or marked as loaded yet, so that its objects can be built first. The
// caller does both.
Ref<Scene> Scenes::Make(const std::string& name) {
    auto services = New<Container>(Services());
    SetOwned(services.GetCell());
    Installer::Run(name, *services);
    auto scene = New<Scene>(name, services);
    SetOwned(scene.GetCell());
    scene->m_top->m_top = true;
    scene->m_top->m_scene = scene.Ptr();
    return scene;
}

static void Show(const Ref<Scene>& scene) { s_scenes.push_back(scene); }

const std::vector<Ref<Scene>>& Scenes::All() {
    if (s_scenes.empty()) {
        auto kept = Make("Kept");
        kept->m_loaded = kept->m_top->m_activeInTree = true;
        Show(kept);
    }
    return s_scenes;
}

Ref<Scene> Scenes::Active() {
    if (!s_active) {
        // This must come first, so that "Kept" takes the front of the list before this scene is
        // added.
        All();
        s_active = Make("Empty");
        s_active->m_loaded = s_active->m_top->m_activeInTree = true;
        Show(s_active);
    }
    return s_active;
}

void Scenes::SetActive(const Ref<Scene>& scene) {
    if (!scene || !scene->m_loaded) throw ArgumentError("only a loaded scene can be the active one");
    s_active = scene;
}

Ref<Scene> Scenes::Find(const std::string& name) {
    for (auto& s : All())
        if (s->m_name == name) return s;
    return nullptr;
}

void Scenes::Keep(const Ref<Entity>& object) {
    if (object->Parent()) throw ArgumentError(object->Path() + ": only a topmost object survives scene loads");
    object->SetParent(All().front()->m_top);
}

// --- loading

Ref<SceneLoad> Scenes::Load(const std::string& name, LoadMode mode, Held held) {
    auto load = New<SceneLoad>();
    load->name = name;
    load->mode = mode;
    load->held = held == Held::Yes;
    s_loads.push_back(load);
    return load;
}

void Scenes::CancelLoads() {
    for (auto& load : s_loads) load->Cancel();
}

void Scenes::Unload(const Ref<Scene>& scene) {
    if (scene && scene != All().front()) s_unloads.push_back(scene);
}

void Scenes::Begin(SceneLoad& load) {
    auto scene = load.scene;
    // End erases from s_scenes, so the loop needs a copy. The new scene is not listed yet and is
    // spared.
    if (load.mode == LoadMode::Single)
        for (auto& old : std::vector(All()))
            if (old != s_scenes.front()) End(old);
    Show(scene);
    TreeChanged();
    if (load.mode == LoadMode::Single || load.activates || !s_active) s_active = scene;
    scene->m_loaded = true;
    Time::s_sceneLoaded = Time::Now();
    // Services start before the scene's objects become active, so that the objects' hooks can use
    // them.
    Guarded("services", [&] { scene->m_services->Start(); });
    scene->m_top->m_activeInTree = true;
    // The copy allows for hooks that add or remove topmost objects.
    for (auto& object : std::vector(scene->m_top->m_children)) object->RefreshActive();
    Guarded("SceneLoaded", [&] { Signals::Send(SceneLoaded{scene}); });
    load.done.TrySetResult(scene);
}

// The reference is taken by value, because Clear passes an element of s_scenes, which the erasure
// below removes. The signal goes out while the objects still exist, and the services outlast the
// objects that use them. The scene is null for a load that was not built.
void Scenes::End(Ref<Scene> scene) {
    if (!scene) return;
    Guarded("SceneUnloading", [&] { Signals::Send(SceneUnloading{scene}); });
    DestroyNow(scene->m_top);
    scene->m_services->End();
    MarkDestroyed(scene->m_services.GetCell());
    MarkDestroyed(scene.GetCell());
    std::erase_if(s_scenes, [&](auto& s) { return s.Ptr() == scene.Ptr(); });
}

void Scenes::Step() {
    // Both lists are swapped out, so that requests made during this step wait for the next one.
    for (auto& scene : std::exchange(s_unloads, {})) End(scene);
    auto loads = std::exchange(s_loads, {});
    std::vector<Ref<SceneLoad>> waiting;
    for (auto& load : loads) {
        // A held load may already be built, so its scene must end, too.
        if (load->cancelled) {
            End(load->scene);
            load->done.TrySetCancelled();
            continue;
        }
        try {
            // A held load comes here in each step but is built once.
            if (!load->ready) {
                auto scene = Make(load->name);
                load->scene = scene;
                Assets::BuildScene("scenes/" + load->name, scene->m_top);
                load->ready = true;
            }
            if (load->held)
                waiting.push_back(load);
            else
                Begin(*load);
        } catch (...) {
            // One failed load does not stop the others. Whoever awaits it gets the error.
            LogException("scene " + load->name, std::current_exception());
            End(load->scene);
            load->done.TrySetError(std::current_exception());
        }
    }
    // Held loads go back in front of those requested meanwhile, which keeps the order of requests.
    s_loads.insert(s_loads.begin(), waiting.begin(), waiting.end());
}

void Scenes::Clear() {
    for (auto& load : std::exchange(s_loads, {})) {
        End(load->scene);
        load->done.TrySetCancelled();
    }
    while (!s_scenes.empty()) End(s_scenes.back());
    // The shared services end after the scenes, whose own services may use them.
    if (s_services) s_services->End();
    while (!s_scenes.empty()) End(s_scenes.back());  // A service may have made objects while it was disposed.
    s_unloads.clear();
    s_active = nullptr;
    if (s_services) MarkDestroyed(s_services.GetCell());
    s_services = nullptr;
}

// This runs first, so that objects and services end while all that they use still works.
STATIC_RESET_ORDERED(ClearScenes, -2) { Scenes::Clear(); }

void Scenes::Tick() {
    Services()->Tick();
    // A tick may end scenes: the copy keeps the loop valid, and the test skips those that are
    // gone.
    for (auto& s : std::vector(All()))
        if (s) s->m_services->Tick();
}

void Scenes::LateTick() {
    Services()->LateTick();
    for (auto& s : std::vector(All()))
        if (s) s->m_services->LateTick();
}

// --- searches

Ref<Entity> Scenes::FindPath(std::string_view path) {
    for (auto& s : All())
        if (auto found = s->m_top->FindChild(path); found && found->IsActive()) return found;
    return nullptr;
}

Ref<Entity> Scenes::FindTag(std::string_view tag) {
    Ref<Entity> found;
    for (auto& s : All())
        if (s->m_top->Walk(Include::Active, [&](const Entity& e) {
                if (e.m_tag != tag) return false;
                found = const_cast<Entity*>(&e);
                return true;
            }))
            break;
    return found;
}

void Scenes::NumberTree() {
    // The exchange stores the new version and returns the old one, so an unchanged tree is not
    // numbered again.
    if (std::exchange(s_numberedVersion, s_treeVersion) == s_treeVersion) return;
    // The count runs on across scenes: if the first walk visits 5 objects, the second starts at 5.
    // Inactive objects are numbered, too.
    int next = 0;
    for (auto& s : All())
        s->m_top->Walk(Include::Inactive, [&](const Entity& e) {
            e.m_drawOrder = next++;
            return false;
        });
}

}  // namespace game
