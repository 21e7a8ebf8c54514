#include "platform/notifications/DesktopNotifications.h"

#include <chrono>

#include "engine/core/Game.h"

namespace game::notifications {
namespace {

// A wait does not count the time for which the machine sleeps, so the clock is read again after this many seconds.
constexpr double LONGEST_WAIT = 30;

double SecondsUntil(const DesktopNotification& notification) {
    std::chrono::duration<double> now = std::chrono::system_clock::now().time_since_epoch();
    return notification.content.DeliveryTime.value_or(0) - now.count();
}

}  // namespace

DesktopNotificationsPlatform::DesktopNotificationsPlatform(std::shared_ptr<IDesktopService> service)
    : m_service(std::move(service)), m_self(std::make_shared<DesktopNotificationsPlatform*>(this)) {
    m_service->StopSystemTimers();
}

DesktopNotificationsPlatform::~DesktopNotificationsPlatform() {
    *m_self = nullptr;
    Change([this] { m_ending = true; });
    if (m_thread.joinable()) m_thread.join();
}

template <class F> void DesktopNotificationsPlatform::Change(F change) {
    std::scoped_lock lock(m_mutex);
    change();
    m_changed.notify_one();
}

void DesktopNotificationsPlatform::Send(const GameNotification& notification, const GameNotificationChannel& channel) {
    using Style = GameNotificationChannel::NotificationStyle;
    if (channel.Style == Style::None) return;
    Change([&] {
        m_scheduled[*notification.InternalId] = {notification, channel.HighPriority, channel.Style == Style::NoSound};
    });
    if (!m_thread.joinable()) m_thread = std::thread(&DesktopNotificationsPlatform::Work, this);
}

void DesktopNotificationsPlatform::CancelNotification(int id) {
    Change([&] { m_scheduled.erase(id); });
}

void DesktopNotificationsPlatform::CancelAllScheduledNotifications() {
    Change([this] { m_scheduled.clear(); });
}

void DesktopNotificationsPlatform::DismissNotification(int id) {
    Change([&] {
        if (auto shown = m_displayed.extract(id)) m_toClose.push_back(shown.mapped());
    });
}

void DesktopNotificationsPlatform::DismissAllDisplayedNotifications() {
    Change([this] {
        for (auto& [id, desktopId] : std::exchange(m_displayed, {})) m_toClose.push_back(desktopId);
    });
}

void DesktopNotificationsPlatform::OnQuit() {
    std::map<int, DesktopNotification> left;
    Change([&] { left.swap(m_scheduled); });
    for (auto& [id, notification] : left) m_service->StartSystemTimer(notification);
}

Task<> DesktopNotificationsPlatform::AskAsync(Action<bool> callback) {
    callback(co_await InBackground([service = m_service] { return service->Answers(); }));
}

void DesktopNotificationsPlatform::Work() {
    std::unique_lock lock(m_mutex);
    while (!m_ending) {
        auto next =
            std::ranges::min_element(m_scheduled, {}, [](auto& entry) { return entry.second.content.DeliveryTime; });
        if (!m_toClose.empty()) {
            auto ids = std::exchange(m_toClose, {});
            lock.unlock();
            for (auto desktopId : ids) m_service->Close(desktopId);
            lock.lock();
        } else if (next == m_scheduled.end()) {
            m_changed.wait(lock);
        } else if (double seconds = SecondsUntil(next->second); seconds > 0) {
            m_changed.wait_for(lock, std::chrono::duration<double>(std::min(seconds, LONGEST_WAIT)));
        } else {
            Deliver(lock, next->first);
        }
    }
}

void DesktopNotificationsPlatform::Deliver(std::unique_lock<std::mutex>& lock, int id) {
    DesktopNotification notification = std::move(m_scheduled.extract(id).mapped());
    lock.unlock();
    auto desktopId = m_service->Show(notification);
    lock.lock();
    if (!desktopId) return;
    m_displayed[id] = *desktopId;
    PostToMain([self = m_self, content = notification.content] {
        if (*self) (*self)->NotificationReceived(content);
    });
}

}  // namespace game::notifications
