// InThisLife refers to an object until it is destroyed or returns to its pool. It tests false when the object is
// reused.
//   InThisLife bubble(object);   co_await Seconds(1);   if (bubble) bubble->SetActive(true);
#pragma once
#include "engine/scene/Entity.h"

namespace game {

class InThisLife {
public:
    InThisLife() = default;

    explicit InThisLife(Ref<Entity> object) : m_object(std::move(object)), m_life(m_object ? m_object->Life() : 0) {}

    explicit operator bool() const { return m_object && m_object->Life() == m_life; }

    Ref<Entity> Get() const { return *this ? m_object : Ref<Entity>(); }

    const Ref<Entity>& operator->() const { return m_object; }

    Entity& operator*() const { return *m_object; }

private:
    Ref<Entity> m_object;
    int m_life = 0;
};

}  // namespace game
