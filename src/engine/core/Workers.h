// Workers are threads for files, network and other blocking work. Each starts when it is first needed.
#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace game {

class Workers {
public:
    explicit Workers(std::size_t most) : m_most(most) {}

    ~Workers();  // Finishes what was started.

    void Start(std::function<void()> work);

private:
    void WakeOne();
    void Loop();

    const std::size_t m_most;
    std::mutex m_mutex;
    std::deque<std::function<void()>> m_work;
    std::vector<std::thread> m_threads;
    std::vector<std::condition_variable*> m_idle;  // One for each waiting thread, the latest last.
    bool m_end = false;
};

}  // namespace game
