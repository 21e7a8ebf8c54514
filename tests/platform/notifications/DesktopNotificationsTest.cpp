#include "platform/notifications/DesktopNotifications.h"

#include "Support.h"

namespace game::notifications {
namespace {

struct FakeDesktop : IDesktopService {
    std::mutex mutex;
    std::string calls;

    void Note(const std::string& call) {
        std::scoped_lock lock(mutex);
        calls += call + ";";
    }

    // No frame runs meanwhile, as in a minimised window.
    std::string WaitFor(const std::string& call) {
        for (int i = 0; i < 60000; ++i, std::this_thread::sleep_for(std::chrono::milliseconds(1)))
            if (std::scoped_lock lock(mutex); calls.find(call) != std::string::npos) return calls;
        return "timed out";
    }

    bool Answers() override { return false; }

    std::optional<uint32_t> Show(const DesktopNotification& notification) override {
        Note("show " + notification.content.Title);
        return 100 + *notification.content.InternalId;
    }

    void Close(uint32_t id) override { Note("close " + std::to_string(id)); }

    void StartSystemTimer(const DesktopNotification& notification) override {
        Note("timer " + notification.content.Title);
    }

    void StopSystemTimers() override { Note("stop"); }
};

using DesktopNotificationsTest = GameTest;

TEST_F(DesktopNotificationsTest, RemindersArriveWithoutFramesAndOutliveTheGame) {
    auto desktop = std::make_shared<FakeDesktop>();
    auto platform = New<DesktopNotificationsPlatform>(desktop);
    platform->RegisterChannel({"Generic", "", ""});
    auto schedule = [&](int id, const char* title, double inSeconds) {
        auto notification = platform->CreateNotification("");
        notification.InternalId = id;
        notification.Title = title;
        notification.DeliveryTime =
            std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count() + inSeconds;
        platform->ScheduleNotification(notification);
    };
    schedule(1, "tomorrow", 86400);
    schedule(2, "cancelled", 3600);
    platform->CancelNotification(2);
    schedule(3, "replaced", 3600);
    schedule(3, "soon", 0.02);
    schedule(4, "next", 0.04);
    EXPECT_EQ(desktop->WaitFor("show next"), "stop;show soon;show next;");
    platform->DismissNotification(3);
    desktop->WaitFor("close");
    platform->OnQuit();
    EXPECT_EQ(desktop->WaitFor("timer"), "stop;show soon;show next;close 103;timer tomorrow;");

    CompletionSource<bool> answer;
    platform->AskForAuthorization([answer](bool granted) { answer.TrySetResult(granted); });
    EXPECT_FALSE(WaitFor(answer.Task()));
}

}  // namespace
}  // namespace game::notifications
