// A desktop can show a notification but cannot schedule one. So a thread waits for each delivery time, also while the
// window is minimised and no frames run. When the game quits, timers of the system take over.
#pragma once
#include <condition_variable>
#include <map>
#include <memory>
#include <mutex>
#include <thread>

#include "engine/core/Task.h"
#include "platform/notifications/NotificationsPlatform.h"

namespace game::notifications {

struct DesktopNotification {
    GameNotification content;
    bool urgent = false, silent = false;
};

class IDesktopService {  // Any thread may call it.
public:
    virtual ~IDesktopService() = default;
    virtual bool Answers() = 0;
    virtual std::optional<uint32_t> Show(const DesktopNotification& notification) = 0;  // Returns the desktop's id.
    virtual void Close(uint32_t desktopId) = 0;
    virtual void StartSystemTimer(const DesktopNotification& notification) = 0;
    virtual void StopSystemTimers() = 0;
};

std::shared_ptr<IDesktopService> MakeSessionBusService();

class DesktopNotificationsPlatform : public Object, public IGameNotificationsPlatform {
public:
    explicit DesktopNotificationsPlatform(std::shared_ptr<IDesktopService> service);
    ~DesktopNotificationsPlatform() override;

    void CancelNotification(int id) override;
    void DismissNotification(int id) override;
    void CancelAllScheduledNotifications() override;
    void DismissAllDisplayedNotifications() override;
    void OnQuit() override;

    bool CanShow() override { return m_service->Answers(); }

    bool Authorized() override { return CanShow(); }

    void AskForAuthorization(Action<bool> callback) override { AskAsync(std::move(callback)).Forget(); }

protected:
    void Send(const GameNotification& notification, const GameNotificationChannel& channel) override;

private:
    Task<> AskAsync(Action<bool> callback);
    void Work();
    void Deliver(std::unique_lock<std::mutex>& lock, int id);
    template <class F> void Change(F change);

    const std::shared_ptr<IDesktopService> m_service;
    // The thread holds no Ref, so it reports deliveries through this pointer. It is null once the platform has ended.
    const std::shared_ptr<DesktopNotificationsPlatform*> m_self;

    std::mutex m_mutex;  // Guards the four members below it.
    std::map<int, DesktopNotification> m_scheduled;
    std::map<int, uint32_t> m_displayed;
    std::vector<uint32_t> m_toClose;
    bool m_ending = false;

    std::condition_variable m_changed;
    std::thread m_thread;  // It starts with the first notification.
};

}  // namespace game::notifications
