// Orders is a queue of work for a thread that serves connections. The caller that adds work also wakes that thread.
#pragma once
#include <functional>
#include <mutex>
#include <utility>
#include <vector>

namespace game {

class Orders {
public:
    void Add(std::function<void()> order) {
        std::lock_guard lock(m_mutex);
        m_orders.push_back(std::move(order));
    }

    void Run() {  // Runs the work in arrival order.
        std::vector<std::function<void()>> orders;
        {
            std::lock_guard lock(m_mutex);
            orders.swap(m_orders);
        }
        for (auto& order : orders) order();
    }

private:
    std::mutex m_mutex;
    std::vector<std::function<void()>> m_orders;
};

}  // namespace game
