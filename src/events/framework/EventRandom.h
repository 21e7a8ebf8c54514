// Random numbers that an event can repeat from a seed, and placeholder names.
#pragma once
#include <string>

#include "framework/data/GameRandom.h"

namespace game::events {

class EventRandom {
public:
    EventRandom();  // Until SetSeed, the sequence differs from run to run.

    void SetSeed(int64_t seed) { m_random = data::GameRandom(seed); }

    int GetNextInt() { return m_random.NextInt(); }

    int GetNextInt(int max) { return m_random.NextInt(max); }

    int GetNextInt(int min, int max);  // The maximum itself is never drawn.
    float GetNextFloat();

    float GetNextFloat(float max) { return GetNextFloat() * max; }

    float GetNextFloat(float min, float max) { return (max - min) * GetNextFloat() + min; }

private:
    data::GameRandom m_random;
};

class NameGenerator {
public:
    std::string GetRandomName() { return "TestName_" + std::to_string(m_random.GetNextInt(10000)); }

private:
    EventRandom m_random;
};

}  // namespace game::events
