/*
 * Hosts the sessions of the radio modules and swaps them as modules load and unload. Initialize
 * builds the sessions of the default modules; after that, load, unload and reload signals end the
 * session of one module class and start another in its place. m_sessions is the master list, and
 * the two tickable lists hold those of its sessions that want ticks, so all three must change
 * together. Classes are compared by their exact run-time type.
 */
#include "audio/radio/RadioContext.h"

#include "audio/log/Logger.h"
#include "audio/radio/TickBackwards.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"

namespace game::audio {

// The reference to the object makes typeid report the derived class of the module and not
// RadioModule. The module must not be null.
static const std::type_info& TypeOf(const Ref<RadioModule>& module) {
    auto& object = *module;
    return typeid(object);
}

void RadioContext::Describe(Fields& f) {
    f("_autoInitialize", m_autoInitialize)("_alwaysRoot", m_alwaysRoot)("_autoPersist", m_autoPersist);
    f("_autoValidate", m_autoValidate)("_radioModules", m_radioModules);
}

void RadioContext::OnAwake() {
    if (m_autoInitialize) Initialize();
}

void RadioContext::OnFrame() {
    // A module that was destroyed with its content can no longer unload itself.
    auto orphan = std::ranges::find_if(m_sessions, [](auto& entry) { return !entry.Module; });
    // Handles one orphan per frame, since the restore changes the list that was searched. The
    // stored type is needed here because the module can no longer be asked for its class.
    if (orphan != m_sessions.end()) RestoreDefault(*orphan->Type);
    TickBackwards(m_tickables, &ITickable::Tick);
}

void RadioContext::OnLateFrame() {
    // Checked in every late frame, so a parent that is set later is dropped again.
    if (m_alwaysRoot && Owner()->Parent()) Owner()->SetParent(nullptr);
    TickBackwards(m_lateTickables, &ILateTickable::LateTick);
}

// Can be called again at any time: it first disposes what is there, so a reload doesn't bind the
// signals twice.
void RadioContext::Initialize() {
    Dispose();
    ValidateUnique();
    if (m_autoPersist) Scenes::Keep(Owner());
    Bind<OnReload>(this, &RadioContext::HandleReload);
    Bind<OnReloadDefaultModule>(this, &RadioContext::HandleReloadDefault);
    Bind<RadioModule::OnLoad>(this, &RadioContext::HandleLoad);
    Bind<RadioModule::OnUnload>(this, &RadioContext::HandleUnload);

    // Every default session exists before the first one connects.
    std::vector<Ref<IRadioSession>> pendingSessions;
    for (auto& module : m_radioModules)
        if (auto session = InstantiateSession(module)) pendingSessions.push_back(session);
    // A session may send signals to others from its Connect, so this second loop runs only after
    // all defaults are in the list.
    for (auto& session : pendingSessions) session->Initialize(Ref<Component>(this));
    m_isInit = true;
}

// Unbinds the signals first, so that a session that ends can't start another one through a load or
// unload. The list is emptied before its sessions are disposed, so a lookup during that time finds
// nothing.
void RadioContext::Dispose() {
    RadioComponent::Dispose();
    for (auto& entry : std::exchange(m_sessions, {})) entry.Session->Dispose();
    m_tickables.clear();
    m_lateTickables.clear();
    m_isInit = false;
}

// The channels are static, so a second context would answer the same load signals and run its own
// sessions. The context that initializes last stays.
void RadioContext::ValidateUnique() {
    auto others = Scenes::FindAll<RadioContext>();
    std::erase(others, Ref<RadioContext>(this));
    if (others.empty()) return;
    LogWarning(
        "Multiple RadioContext instances detected. "
        "You can ignore this if you know that the lifecycle is handled correctly.");
    for (auto& other : others) {
        std::string sessions;
        for (auto& entry : other->m_sessions) sessions += (sessions.empty() ? "" : ", ") + TypeName(*entry.Type);
        Logger::logger().Info("ValidateUnique: Destroying RadioContext '" + other->Owner()->Name() +
                              "' in favour of '" + Owner()->Name() + "'. Sessions: [" + sessions + "]");
        Destroy(Ref<Component>(other));
    }
}

Ref<IRadioSession> RadioContext::InstantiateSession(const Ref<RadioModule>& module) {
    if (!module) {
        LogWarning("InstantiateSession: RadioModule was null. Remove null entries to remove this message");
        return nullptr;
    }
    // Compares the module itself and not its class, so a module that is listed twice gets one
    // session.
    if (HasSession(module)) return nullptr;
    auto session = module->InstantiateSession();
    // The entry is made before the session is initialized, which is left to the caller. If the
    // factory throws, the lists are unchanged.
    m_sessions.push_back({module, session, &TypeOf(module)});
    if (auto tickable = session.As<ITickable>()) m_tickables.push_back(tickable);
    if (auto tickable = session.As<ILateTickable>()) m_lateTickables.push_back(tickable);
    return session;
}

void RadioContext::StartSession(const Ref<RadioModule>& module) {
    if (auto session = InstantiateSession(module)) session->Initialize(Ref<Component>(this));
}

void RadioContext::DisposeSessionOfType(const std::type_info& type) {
    auto found = std::ranges::find_if(m_sessions, [&](auto& e) { return *e.Type == type; });
    if (found == m_sessions.end()) return;
    Logger::logger().Info("DisposeSessionOfType: Disposing session for " + TypeName(type));
    // This reference keeps the session alive once its entry is erased. It leaves all lists before
    // Dispose, so it is neither found nor ticked while it shuts down.
    auto session = found->Session;
    m_sessions.erase(found);
    std::erase(m_tickables, session.As<ITickable>());
    std::erase(m_lateTickables, session.As<ILateTickable>());
    session->Dispose();
}

bool RadioContext::HasSession(const Ref<RadioModule>& module) const {
    return std::ranges::any_of(m_sessions, [&](auto& entry) { return entry.Module == module; });
}

// Null entries are skipped, and the first module of that exact class wins. A derived class doesn't
// match its base.
Ref<RadioModule> RadioContext::FindDefault(const std::type_info& type) const {
    auto found = std::ranges::find_if(m_radioModules, [&](auto& module) { return module && TypeOf(module) == type; });
    return found == m_radioModules.end() ? nullptr : *found;
}

void RadioContext::HandleReload(const OnReload& signal) {
    // The copy is needed because Initialize clears the list. With defaults A and B, and C loaded
    // in place of B, the rebuild gives A and B; A is then dropped from the copy, and loading C
    // replaces B again.
    auto before = m_sessions;
    Initialize();
    if (!signal.RestoreDynamicallyLoadedModules) return;
    std::erase_if(before, [this](auto& entry) { return !entry.Module || HasSession(entry.Module); });
    for (auto& entry : before) entry.Module->Load();
}

void RadioContext::HandleReloadDefault(const OnReloadDefaultModule& signal) {
    auto module = signal.Type ? FindDefault(*signal.Type) : nullptr;
    // Tested before anything is disposed, so a class without a default keeps its running session.
    if (!module) return;
    DisposeSessionOfType(*signal.Type);
    StartSession(module);
}

void RadioContext::HandleLoad(const RadioModule::OnLoad& signal) {
    // Loading a module that already runs ends its session and starts a new one. A null module
    // passes through to the warning in InstantiateSession.
    if (signal.Module) DisposeSessionOfType(TypeOf(signal.Module));
    StartSession(signal.Module);
}

void RadioContext::HandleUnload(const RadioModule::OnUnload& signal) {
    // A module that was replaced meanwhile must not end the session of its successor.
    if (signal.Module && HasSession(signal.Module)) RestoreDefault(TypeOf(signal.Module));
}

// Without a default of this class, the session ends and nothing takes its place.
void RadioContext::RestoreDefault(const std::type_info& type) {
    DisposeSessionOfType(type);
    if (auto module = FindDefault(type)) StartSession(module);
}

COMPONENT(RadioContext);

}  // namespace game::audio
