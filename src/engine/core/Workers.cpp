#include "engine/core/Workers.h"

namespace game {

void Workers::Start(std::function<void()> work) {
    std::lock_guard lock(m_mutex);
    m_work.push_back(std::move(work));
    if (!m_idle.empty())
        WakeOne();
    else if (m_threads.size() < m_most)
        m_threads.emplace_back([this] { Loop(); });
}

Workers::~Workers() {
    {
        std::lock_guard lock(m_mutex);
        m_end = true;
        for (auto* wake : m_idle) wake->notify_one();
    }
    for (auto& t : m_threads) t.join();
}

void Workers::WakeOne() {
    m_idle.back()->notify_one();  // The processor's caches still hold the data of the thread that worked last.
    m_idle.pop_back();
}

void Workers::Loop() {
    std::condition_variable wake;
    std::unique_lock lock(m_mutex);
    for (;;) {
        while (m_work.empty()) {
            if (m_end) return;
            m_idle.push_back(&wake);
            wake.wait(lock);
            std::erase(m_idle, &wake);  // Nobody has taken it from the list if the thread woke up by itself.
        }
        auto work = std::move(m_work.front());
        m_work.pop_front();
        lock.unlock();
        work();
        lock.lock();
    }
}

}  // namespace game
