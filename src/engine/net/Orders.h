// What other threads ask of a thread that serves connections. Who adds one also wakes that thread.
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

    void Run() {  // in the order in which they came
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
