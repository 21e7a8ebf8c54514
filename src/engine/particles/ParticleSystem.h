// ParticleSystem: many small pictures that are born, fly and fade: pops, sparkles, dust, confetti.
//   auto pop = Pool::Take(m_pop, position)->Find<ParticleSystem>();          starts by itself
//   pop->Settings().speed *= 0.8f;   pop->Play();   pop->Emit(5);   pop->Stop();
// Settings may change at any time; particles keep what they were born with.
#pragma once
#include "engine/particles/ParticleSettings.h"
#include "engine/render/Renderer.h"

namespace game {

enum class Reach { Tree, Own };  // Tree includes the systems below the object.

class ParticleSystem : public Renderer {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;  // Removes its particles.
    void Draw(Painter& painter) override;
    Area Bounds() const override;

    ParticleSettings& Settings() { return m_settings; }

    void Play(Reach reach = Reach::Tree);   // Starts from the beginning. A loop that is playing goes on.
    void Stop(Reach reach = Reach::Tree);   // Living particles stay.
    void Clear(Reach reach = Reach::Tree);  // Removes the living particles.
    void Emit(int count);                   // Emits now, even if the system is not playing.
    void EmitBursts();                      // Emits all bursts now.
    void Simulate(float seconds);           // Advances the effect at once.

    bool IsPlaying() const { return m_playing; }  // True while it may still emit by itself.

    bool IsAlive(Reach reach = Reach::Tree) const;  // True while it plays or has living particles.

    int Count() const { return static_cast<int>(m_count); }  // Counts the living particles.

private:
    friend void StepParticles();

    enum Value { X, Y, SPEED_X, SPEED_Y, AGE, AGING, SIZE, ANGLE, SPIN, PHASE, VALUES };
    struct Look;
    struct Sketch;
    template <class F> void ForReach(Reach reach, F&& run) const;
    void Begin();
    void Step(float seconds);
    void GiveBirth(float seconds);
    void Add(int count, float seconds);
    void AddOne(const Affine& place, float scale, float seconds, float around);
    void Move(float seconds);
    void RemoveDead();
    void Measure();
    void RecordTrails(float seconds);
    Affine Place() const;  // The transform for lengths in world units within the object.

    ParticleSettings m_settings;
    std::array<std::vector<float>, VALUES> m_values;  // Each array has one entry per particle.
    std::vector<uint32_t> m_colors;
    std::vector<uint16_t> m_frames;
    std::vector<Vec2> m_trails;  // Each particle has a ring of TRAIL_POINTS positions.
    std::size_t m_count = 0, m_trailHead = 0;
    float m_time = 0, m_owed = 0, m_trailTime = 0;
    bool m_playing = false, m_fresh = false;
    Vec2 m_last;  // The object's position at the last step.
    Area m_bounds;
};

}  // namespace game
