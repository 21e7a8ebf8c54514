// ParticleSystem: many small pictures that are born, fly and fade: pops, sparkles, dust, confetti.
//   auto pop = Pool::Take(m_pop, position)->Find<ParticleSystem>();          starts by itself
//   pop->Settings().speed *= 0.8f;   pop->Play();   pop->Emit(5);   pop->Stop();
// Settings may change at any time; particles keep what they were born with.
#pragma once
#include "engine/particles/ParticleSettings.h"
#include "engine/render/Renderer.h"

namespace game {

enum class Reach { Tree, Own };  // whether the systems below the object are meant, too

class ParticleSystem : public Renderer {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;  // ends its particles
    void Draw(Painter& painter) override;
    Area Bounds() const override;

    ParticleSettings& Settings() { return m_settings; }

    void Play(Reach reach = Reach::Tree);   // from the start; a loop that runs already runs on
    void Stop(Reach reach = Reach::Tree);   // living particles live on
    void Clear(Reach reach = Reach::Tree);  // ends the living ones
    void Emit(int count);                   // now, playing or not
    void EmitBursts();                      // all bursts at once, now
    void Simulate(float seconds);           // runs ahead

    bool IsPlaying() const { return m_playing; }  // may still give birth by itself

    bool IsAlive(Reach reach = Reach::Tree) const;  // playing, or some live

    int Count() const { return static_cast<int>(m_count); }  // of living ones

private:
    friend void StepParticles();

    enum Value { X, Y, SPEED_X, SPEED_Y, AGE, AGING, SIZE, ANGLE, SPIN, PHASE, VALUES };
    struct Look;
    struct Sketch;
    template <class F> void ForReach(Reach reach, F&& run) const;
    void Begin();
    void Step(float seconds);
    float BirthsBetween(float from, float to);
    void GiveBirth(float seconds);
    void Add(int count, float seconds);
    void AddOne(const Affine& place, float scale, float seconds, float around);
    void Move(float seconds);
    void RemoveDead();
    void Measure();
    void RecordTrails(float seconds);
    Affine Place() const;  // of lengths in world units within the object

    ParticleSettings m_settings;
    std::array<std::vector<float>, VALUES> m_values;  // one entry a particle in each
    std::vector<uint32_t> m_colors;
    std::vector<uint16_t> m_frames;
    std::vector<Vec2> m_trails;  // TRAIL_POINTS places a particle, all written in turn
    std::size_t m_count = 0, m_trailHead = 0;
    float m_time = 0, m_owed = 0, m_trailTime = 0;
    bool m_playing = false, m_fresh = false;
    Vec2 m_last;  // where the object was at the last step
    Area m_bounds;
};

}  // namespace game
