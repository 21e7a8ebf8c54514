/*
 * Runs the life cycle of a session around its worker, the component that hosts its routines. The
 * worker is set before Connect and cleared after Disconnect, so both can start and stop routines.
 */
#include "audio/radio/RadioSession.h"

#include "audio/log/Logger.h"
#include "engine/core/Game.h"

namespace game::audio {

void RadioSessionBase::Initialize(const Ref<Component>& worker) {
    if (!worker) throw ArgumentError("[Initialize] Critical failure: worker is null");
    m_worker = worker;
    Connect();
    Logger::logger().Info(TypeName(typeid(*this)) + ": Initialized session");
}

void RadioSessionBase::Dispose() {
    // Comes first, so no signal reaches a session whose state is being undone.
    Unbind();
    Disconnect();
    m_worker = nullptr;
    Logger::logger().Info(TypeName(typeid(*this)) + ": Disposed session");
}

RoutineHandle RadioSessionBase::StartRoutine(Routine routine) {
    if (m_worker) return m_worker->StartRoutine(std::move(routine));
    LogError("[" + TypeName(typeid(*this)) + "] Attempted to start Routine before Initialize or after Dispose.");
    // The caller gets an empty handle and the routine never runs.
    return {};
}

void RadioSessionBase::StopRoutine(RoutineHandle& handle) { std::exchange(handle, {}).Stop(); }

}  // namespace game::audio
