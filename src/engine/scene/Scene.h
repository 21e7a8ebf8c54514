// Scenes: trees of objects loaded from content files, each with services of its own.
//   Scenes::Load("CoreLevel");                       the only scene from the end of this frame on
//   auto load = Scenes::Load("CoreLevel", LoadMode::Additive, Held::Yes);  ...  load->Release();
#pragma once
#include "engine/scene/Entity.h"

namespace game {

class Scene : public Object {
public:
    explicit Scene(std::string name, Ref<Container> services);

    const std::string& Name() const { return m_name; }

    const Ref<Container>& Services() const { return m_services; }

    std::span<const Ref<Entity>> Objects() const { return m_top->Children(); }

    Ref<Entity> Top() const { return m_top; }  // The hidden parent of its topmost objects.

    bool IsLoaded() const { return m_loaded; }

private:
    friend class Scenes;
    std::string m_name;
    Ref<Container> m_services;
    Ref<Entity> m_top;
    bool m_loaded = false;
};

struct SceneLoaded {  // This signal is sent once the scene's objects are awake.
    Ref<Scene> scene;
};

struct SceneUnloading {  // This signal is sent while the scene's objects still exist.
    Ref<Scene> scene;
};

enum class LoadMode { Single, Additive };
enum class Held { No, Yes };

class SceneLoad {
public:
    float Progress() const { return done.Task().IsDone() ? 1 : ready ? 0.9f : 0; }

    bool IsDone() const { return done.Task().IsDone(); }

    void Release() { held = false; }  // Lets a held scene begin at the end of this frame.

    void MakeActive() { activates = true; }  // An additive scene becomes the active one before its objects awake.

    void Cancel() { cancelled = true; }  // A scene that has not begun is dropped at the end of this frame.

    Task<Ref<Scene>> Done() const { return done.Task(); }

private:
    friend class Scenes;
    std::string name;
    LoadMode mode = LoadMode::Single;
    bool held = false, ready = false, activates = false, cancelled = false;
    Ref<Scene> scene;
    CompletionSource<Ref<Scene>> done;
};

class Scenes {
public:
    // The file is content/scenes/NAME.json. A scene that cannot be read fails the load and changes nothing.
    static Ref<SceneLoad> Load(const std::string& name, LoadMode mode = LoadMode::Single, Held held = Held::No);
    static void Unload(const Ref<Scene>& scene);  // Takes effect at the end of this frame.
    static void CancelLoads();                    // Cancels every load that has not begun, whether it is held or not.
    static Ref<Scene> Active();                   // New objects go here. Before the first load it is an empty scene.
    static void SetActive(const Ref<Scene>& scene);
    static const std::vector<Ref<Scene>>& All();  // Returns the loaded scenes in load order.
    static Ref<Scene> Find(const std::string& name);
    static void Keep(const Ref<Entity>& object);  // The object survives scene loads from now on.

    static const Ref<Container>& Services();  // The game's container, which is the parent of every scene's.
    static void Tick();
    static void LateTick();
    static void Step();   // Carries out the pending loads and unloads.
    static void Clear();  // Ends the game: destroys all objects and disposes all services.

    // Searches all loaded scenes in load and tree order. T is a class or an interface.
    template <class T> static Ref<T> Find(Include include = Include::Active) {
        for (auto& scene : std::vector(All()))
            if (auto found = scene->Top()->FindInChildren<T>(include)) return found;
        return nullptr;
    }

    template <class T> static std::vector<Ref<T>> FindAll(Include include = Include::Active) {
        std::vector<Ref<T>> all;
        for (auto& scene : std::vector(All()))
            for (auto& found : scene->Top()->FindAllInChildren<T>(include)) all.push_back(found);
        return all;
    }

    static Ref<Entity> FindPath(std::string_view path);  // Finds an active object, such as "Root/Panel/Title".
    static Ref<Entity> FindTag(std::string_view tag);    // Finds an active object.

    static void TreeChanged() { ++s_treeVersion; }

    static uint32_t TreeVersion() { return s_treeVersion; }  // It changes whenever parents or siblings change.

    static void NumberTree();  // Numbers every object in drawing order.

private:
    static void Begin(SceneLoad& load);
    static void End(Ref<Scene> scene);
    static Ref<Scene> Make(const std::string& name);
    static inline uint32_t s_treeVersion = 1, s_numberedVersion = 0;
};

}  // namespace game
