#include "engine/core/Time.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sched.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/core/Statics.h"

namespace game {
namespace {

// Gives this process a namespace in which the machine has slept one hour more. Only root may do that.
bool SleepForAnHour() {
    constexpr std::string_view OFFSET = "boottime 3600 0";
    if (::unshare(CLONE_NEWTIME) != 0) return false;
    int offsets = ::open("/proc/self/timens_offsets", O_WRONLY);
    return ::write(offsets, OFFSET.data(), OFFSET.size()) > 0 &&
           ::setns(::open("/proc/self/ns/time_for_children", O_RDONLY), CLONE_NEWTIME) == 0;
}

TEST(Time, RealCountsTheTimeForWhichTheMachineSleeps) {
    enum End { Counted, Missed, NotAllowed };

    pid_t child = ::fork();
    if (child == 0) {
        StaticReset::RunAll();  // An earlier test may have left a given clock.
        double before = Time::Real();
        if (!SleepForAnHour()) ::_exit(NotAllowed);
        ::_exit(Time::Real() - before >= 3600 ? Counted : Missed);
    }
    int status = -1;
    ::waitpid(child, &status, 0);
    if (WEXITSTATUS(status) == NotAllowed) GTEST_SKIP() << "Only root can change the clock of a process.";
    EXPECT_EQ(WEXITSTATUS(status), Counted);
}

}  // namespace
}  // namespace game
