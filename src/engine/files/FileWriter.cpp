#include "engine/files/FileWriter.h"

#include <pthread.h>

#include <deque>
#include <mutex>
#include <thread>
#include <utility>

#include "engine/core/Game.h"
#include "engine/core/GivenClock.h"

namespace game {
namespace {

struct Work {
    FileWriter::Write write;
    FileWriter::OnWritten onWritten;
    bool isDeliveredWhenWritten;
    FileResult result{};
};

class Writer {
public:
    // A forked process has none of its parent's threads, so none may be at work then.
    Writer() {
        pthread_atfork([] { Current().Wait(); }, nullptr, nullptr);
    }

    ~Writer() { Wait(); }

    static Writer& Current() {
        static Writer writer;
        return writer;
    }

    void Add(Work work) {
        ++m_unfinished;
        std::unique_lock lock(m_lock);
        m_waiting.push_back(std::move(work));
        if (std::exchange(m_isRunning, true)) return;
        lock.unlock();
        Wait();
        m_thread = std::thread([this] { Run(); });
    }

    void Wait() {
        if (m_thread.joinable()) m_thread.join();
    }

    bool Deliver() {  // Returns whether there was anything.
        std::unique_lock lock(m_lock);
        auto written = std::exchange(m_written, {});
        lock.unlock();
        for (auto& work : written) {
            --m_unfinished;
            Guarded("the end of a write", [&] { work.onWritten(work.result); });
        }
        return !written.empty();
    }

    bool IsBusy() const { return m_unfinished > 0; }

private:
    void Run() {  // The thread ends as soon as all is written.
        std::unique_lock lock(m_lock);
        while (!m_waiting.empty()) {
            auto work = std::move(m_waiting.front());
            m_waiting.pop_front();
            lock.unlock();
            work.result = {FileProblem::Other, "A write ended with an exception."};
            Guarded("a write", [&] { work.result = work.write(); });
            lock.lock();
            if (work.isDeliveredWhenWritten) PostToMain([] { Current().Deliver(); });
            m_written.push_back(std::move(work));
        }
        m_isRunning = false;
    }

    int m_unfinished = 0;  // Only the main thread uses it.
    std::mutex m_lock;
    std::deque<Work> m_waiting;
    std::vector<Work> m_written;
    bool m_isRunning = false;
    std::thread m_thread;
};

// With a given clock each write takes this time, so that a run repeats exactly.
Task<> FinishInThreeFrames() {
    for (int frame = 0; frame < 3; ++frame) co_await NextFrame();
    FileWriter::Finish();
}

// Runs after the other resets, because some of them may still save.
STATIC_RESET_ORDERED(FinishWriting, 2) { FileWriter::Finish(); }

}  // namespace

void FileWriter::Start(Write write, OnWritten onWritten) {
    Writer::Current().Add({std::move(write), std::move(onWritten), /*isDeliveredWhenWritten=*/!GivenClock::IsOn()});
    if (GivenClock::IsOn()) FinishInThreeFrames().Forget();
}

bool FileWriter::IsBusy() { return Writer::Current().IsBusy(); }

void FileWriter::Finish() {
    auto& writer = Writer::Current();
    do writer.Wait();
    while (writer.Deliver());  // Whoever gets a result may write again.
}

void FileWriter::LogFailure(const FileResult& result) {
    if (!result) LogError(result.message);
}

}  // namespace game
