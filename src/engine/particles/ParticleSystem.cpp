/*
 * Steps particle effects and draws them. In LateUpdate, StepParticles steps each enabled system:
 * Move ages and shifts the living particles and drops the dead, GiveBirth adds new ones for the
 * time and the way passed, and Measure renews the bounds. The arrays of values, colours and frames
 * share one index per particle. The first m_count entries are alive, and the rest is room for
 * later births. World particles are stored in world units and Local ones in the object's, so
 * Sketch applies the object's transform only to the latter.
 */
#include "engine/particles/ParticleSystem.h"

#include "engine/core/Game.h"
#include "engine/particles/Ribbon.h"
#include "engine/scene/Entity.h"
#include "engine/scene/Frame.h"

namespace game {
namespace {

constexpr std::size_t TRAIL_POINTS = 8;

std::vector<ParticleSystem*> s_systems;
Random s_random(1);  // Particles have their own, so that they never change how a recorded level plays.

STATIC_RESET(ForgetParticles) { s_random.Seed(1); }

// Works channel by channel, taking 255 as 1 and rounding to the nearest: 255 * 200 gives 200, and
// 128 * 128 gives 64. No channel can exceed 255, so none spills into the next.
uint32_t Multiply(uint32_t a, uint32_t b) {  // Both are packed colours.
    uint32_t product = 0;
    for (int shift = 0; shift < 32; shift += 8)
        product |= ((a >> shift & 255) * (b >> shift & 255) + 127) / 255 << shift;
    return product;
}

Vec2 Up(float degrees) { return Vec2(0, 1).Turned(degrees); }

struct Birth {
    Vec2 at, way;  // The way has a length of 1.
};

Birth BirthIn(const EmitterShape& shape, float around) {  // The last one is the angle on a round shape, in degrees.
    auto random = [](float from, float to) { return s_random.Range(from, to); };
    Vec2 way = Up(random(-shape.angle, shape.angle));
    switch (shape.kind) {
        case EmitterKind::Point: return {{}, Up(around)};
        case EmitterKind::Circle: {
            // The square root spreads births evenly over the area instead of crowding them at the
            // centre. With inner 0, half of them lie within 0.71 of the radius, which is half the
            // area.
            float distance = shape.radius * std::sqrt(random(shape.inner * shape.inner, 1));
            return {Up(around) * distance, Up(around)};
        }
        case EmitterKind::Cone: return {{random(-shape.radius, shape.radius), 0}, way};
        case EmitterKind::Box: return {shape.size * Vec2(random(-0.5f, 0.5f), random(-0.5f, 0.5f)), way};
        case EmitterKind::Edge: return {{shape.size.x * random(-0.5f, 0.5f), 0}, way};
    }
    return {{}, way};
}
}  // namespace

// The curves over a life, looked up once for all particles of a frame.
struct ParticleSystem::Look {
    static constexpr std::size_t STEPS = 32;
    std::array<float, STEPS + 1> sizes;
    std::array<uint32_t, STEPS + 1> colors;

    Look(const ParticleSettings& s, Color tint) {
        for (std::size_t i = 0; i <= STEPS; ++i) {
            float t = static_cast<float>(i) / STEPS;
            sizes[i] = s.sizeOverLife.Empty() ? 1 : s.sizeOverLife.Evaluate(t);
            Color color = tint * s.colorOverLife.Evaluate(t);
            if (!s.alphaOverLife.Empty()) color.a *= s.alphaOverLife.Evaluate(t);
            colors[i] = color.Packed();
        }
    }

    float Size(float age) const {
        // The limit on i keeps i + 1 inside the array at an age of 1. An age of 0.51 gives 16.32,
        // which is 32% of the way from entry 16 to 17.
        float at = age * STEPS;
        auto i = std::min(static_cast<std::size_t>(at), STEPS - 1);
        return Lerp(sizes[i], sizes[i + 1], at - static_cast<float>(i));
    }

    uint32_t Colored(uint32_t color, float age) const {
        return Multiply(color, colors[static_cast<std::size_t>(age * STEPS + 0.5f)]);
    }
};

void ParticleSystem::Describe(Fields& f) {
    Renderer::Describe(f);
    m_settings.Describe(f);
}

void ParticleSystem::OnEnabled() {
    Renderer::OnEnabled();
    s_systems.push_back(this);
    if (m_settings.autoplay) Begin();
}

void ParticleSystem::OnDisabled() {
    Renderer::OnDisabled();
    std::erase(s_systems, this);
    m_playing = false;
    m_count = 0;
}

// --- control

template <class F> void ParticleSystem::ForReach(Reach reach, F&& run) const {
    if (reach == Reach::Own) {
        run(*const_cast<ParticleSystem*>(this));
        return;
    }
    for (auto& system : OwnerPtr()->FindAllInChildren<ParticleSystem>())
        if (system->IsActiveAndEnabled()) run(*system);
}

void ParticleSystem::Play(Reach reach) {
    ForReach(reach, [](ParticleSystem& p) {
        if (p.IsActiveAndEnabled() && !(p.m_playing && p.m_settings.loop)) p.Begin();
    });
}

void ParticleSystem::Stop(Reach reach) {
    ForReach(reach, [](ParticleSystem& p) { p.m_playing = false; });
}

void ParticleSystem::Clear(Reach reach) {
    ForReach(reach, [](ParticleSystem& p) { p.m_count = 0; });
}

bool ParticleSystem::IsAlive(Reach reach) const {
    bool alive = false;
    ForReach(reach, [&](ParticleSystem& p) { alive |= p.m_playing || p.m_count; });
    return alive;
}

// Living particles stay. A delay of 0.5 sets the clock to -0.5, and GiveBirth emits nothing while
// it is below 0. Prewarming uses up the delay too.
void ParticleSystem::Begin() {
    m_playing = m_fresh = true;
    m_time = -m_settings.delay.Pick(s_random);
    m_owed = 0;
    if (m_settings.prewarm) Simulate(m_settings.duration);
}

// Cuts the time into steps of at most 1/30 second, since Move holds the speed constant within a
// step: 0.05 becomes 0.033 and 0.017. The pace applies on top, so at pace 2 the effect advances
// twice as far.
void ParticleSystem::Simulate(float seconds) {
    constexpr float STEP = 1 / 30.0f;
    for (; seconds > 0; seconds -= STEP) Step(std::min(seconds, STEP));
}

void StepParticles() {
    for (auto* system : s_systems) system->Step(system->m_settings.unscaled ? Time::UnscaledDelta() : Time::Delta());
}

FRAME_STEP(Phase::LateUpdate, StepParticles);  // By then, all objects have moved.

// The order matters. AddOne already gives newborns their share of the step, so Move must run
// before they exist. Births are spread between m_last and the present place, so m_last changes
// only after them. Measure comes last to cover them too.
void ParticleSystem::Step(float seconds) {
    seconds *= m_settings.pace;
    if (m_count) Move(seconds);
    if (m_playing) GiveBirth(seconds);
    m_last = Place().at;
    Measure();
}

// --- birth

void ParticleSystem::GiveBirth(float seconds) {
    auto& s = m_settings;
    // The least duration of 0.01 lets the loop below end. With 0, m_time would never drop under
    // it.
    float from = m_time, duration = std::max(s.duration, 0.01f);
    if (std::exchange(m_fresh, false)) {  // The first frame shows the very start, however far the object has moved.
        // Below 0, so that a burst at time 0 passes the test against it.
        from = -1;
        seconds = 0;
        m_last = Place().at;
    }
    m_time += seconds;
    if (m_time < 0) return;  // The delay is not over.

    // Only the part of the step inside the effect counts for the rate. Without a loop, a step from
    // 0.98 to 1.01 with duration 1 yields 0.02 seconds. The rest of a delay is cut off likewise.
    float steady = std::min(seconds, s.loop ? m_time : std::min(m_time, duration) - std::max(0.0f, from));
    // Fractions are carried over: a rate of 20 at 60 frames a second owes a third of a particle
    // per frame, and so emits one about every third frame.
    m_owed += s.rate.Pick(s_random) * std::max(0.0f, steady);
    if (s.rateOverDistance.max > 0)
        m_owed +=
            s.rateOverDistance.Pick(s_random) * Distance(Place().at, m_last) / std::max(1e-6f, Place().MeanScale());
    // Each round fires the bursts that fall due in one pass of the duration. If a loop of duration
    // 1 goes from 0.95 to 1.1, the first round takes the times up to 1 and the second those from 0
    // to 0.1. A repeat due after the duration is skipped.
    for (;; m_time -= duration, from = -1) {
        for (auto& burst : s.bursts)
            for (int i = 0; i < burst.times; ++i) {
                float at = burst.time + burst.every * static_cast<float>(i);
                if (at > from && at <= std::min(m_time, duration)) Add(RoundHalfEven(burst.count.Pick(s_random)), 0);
            }
        if (m_time < duration) break;
        if (!s.loop) {
            m_playing = false;
            break;
        }
    }
    int births = static_cast<int>(m_owed);
    m_owed -= static_cast<float>(births);
    Add(births, seconds);
}

void ParticleSystem::Emit(int count) {
    Add(count, 0);
    Measure();
}

void ParticleSystem::EmitBursts() {
    // Each burst is emitted once, whatever its time and number of repeats.
    for (auto& burst : m_settings.bursts) Add(RoundHalfEven(burst.count.Pick(s_random)), 0);
    Measure();
}

// Spread over the last seconds and over the way the object made in them.
void ParticleSystem::Add(int count, float seconds) {
    Affine place = Place();
    Vec2 now = place.at;
    float scale = place.MeanScale(), first = s_random.Range(0.0f, 360.0f);
    for (int i = 0; i < count; ++i) {
        // Births are spaced evenly over the step, the oldest first. With 2 of them in 0.04
        // seconds, back is 0.75 and 0.25, so they are 0.03 and 0.01 seconds old and start that far
        // back along the object's way.
        float back = seconds > 0 ? 1 - (static_cast<float>(i) + 0.5f) / static_cast<float>(count) : 0;
        place.at = Lerp(now, m_last, back);
        AddOne(place, scale, back * seconds,
               first + 360 * (static_cast<float>(i) + s_random.Unit()) / static_cast<float>(count));
    }
}

void ParticleSystem::AddOne(const Affine& place, float scale, float seconds, float around) {
    auto& s = m_settings;
    // Births beyond the limit are dropped and not made up for later.
    if (m_count >= static_cast<std::size_t>(std::max(0, s.most))) return;
    auto [at, way] = BirthIn(s.shape, around);
    Vec2 speed = way * s.speed.Pick(s_random);
    float size = s.size.Pick(s_random), angle = s.turn.Pick(s_random);
    if (s.space == ParticleSpace::World) {
        at = place * at;
        speed = place.Direction(speed);
        size *= scale;
        angle += place.Angle();
    }
    Color color = s.colors.empty()
                      ? Color()
                      : s.colors[static_cast<std::size_t>(s_random.Range(0, static_cast<int>(s.colors.size())))];
    color.a *= s.alpha.Pick(s_random);
    // Numbers run through the cells of the first sprite, then of the next. 2 sprites of 2 x 2
    // cells make 8 frames, and frame 5 is cell 1 of sprite 1, all counted from 0.
    auto frames =
        std::max<std::size_t>(1, s.sprites.size()) * static_cast<std::size_t>(std::max(1, s.columns * s.rows));

    auto i = m_count++;
    if (i >= m_colors.size()) {
        // All arrays must grow together, as they share the index. The size of m_colors stands for
        // the room in them, and RecordTrails goes by it too.
        auto room = std::max<std::size_t>(16, 2 * i);
        for (auto& values : m_values) values.resize(room);
        m_colors.resize(room);
        m_frames.resize(room);
    }
    // This makes age a fraction of the life: a life of 0.5 seconds gives an aging of 2 per second.
    float aging = 1 / std::max(0.01f, s.life.Pick(s_random));
    float spin = s.spin.Pick(s_random), phase = s_random.Range(0.0f, 1.0f);
    Vec2 now = at + speed * seconds;
    // The order must match the enum Value.
    const float born[VALUES] = {now.x, now.y, speed.x, speed.y, seconds * aging, aging, size, angle, spin, phase};
    for (std::size_t v = 0; v < VALUES; ++v) m_values[v][i] = born[v];
    m_colors[i] = color.Packed();
    m_frames[i] = static_cast<uint16_t>(s_random.Range(0, static_cast<int>(frames)));
    // The slot may still hold the ring of a dead particle, so it is filled with the birthplace.
    // RecordTrails fills rings that do not exist yet.
    if (m_trails.size() >= m_count * TRAIL_POINTS)
        std::fill_n(m_trails.begin() + static_cast<std::ptrdiff_t>(i * TRAIL_POINTS), TRAIL_POINTS, at);
}

// --- life

void ParticleSystem::Move(float seconds) {
    auto& s = m_settings;
    Affine place = Place();
    Vec2 pull(0, -s.gravity * place.MeanScale());
    // Turns the world's downward direction into the object's axes. Normalizing drops the scale, so
    // the strength is in the object's own units.
    if (s.space == ParticleSpace::Local) pull = place.Inverse().Direction({0, -1}).Normalized() * s.gravity;
    pull *= seconds;
    // The exponential keeps drag independent of the frame rate, as two half steps keep as much
    // speed as a whole one. A drag of 0.1 keeps 90% after a second.
    float kept = std::exp(-s.drag * seconds);
    auto* v = m_values.data();
    bool died = false;
    for (std::size_t i = 0; i < m_count; ++i) {
        v[SPEED_X][i] = (v[SPEED_X][i] + pull.x) * kept;
        v[SPEED_Y][i] = (v[SPEED_Y][i] + pull.y) * kept;
        v[X][i] += v[SPEED_X][i] * seconds;
        v[Y][i] += v[SPEED_Y][i] * seconds;
        v[ANGLE][i] += v[SPIN][i] * seconds;
        v[AGE][i] += v[AGING][i] * seconds;
        died |= v[AGE][i] >= 1;
    }
    if (died) RemoveDead();
    if (s.trail.time > 0) RecordTrails(seconds);
}

void ParticleSystem::RemoveDead() {  // The others keep their order, or the picture would flicker.
    std::size_t to = 0;
    for (std::size_t i = 0; i < m_count; ++i) {
        if (m_values[AGE][i] >= 1) continue;
        // Survivors close the gaps in place: if particle 1 of 0 to 3 is dead, 2 moves to 1 and 3
        // to 2. As to never passes i, nothing unread is overwritten.
        if (to != i) {
            for (auto& values : m_values) values[to] = values[i];
            m_colors[to] = m_colors[i];
            m_frames[to] = m_frames[i];
            if (m_trails.size() >= m_count * TRAIL_POINTS)
                std::copy_n(&m_trails[i * TRAIL_POINTS], TRAIL_POINTS, &m_trails[to * TRAIL_POINTS]);
        }
        ++to;
    }
    m_count = to;
}

void ParticleSystem::RecordTrails(float seconds) {
    auto write = [&](std::size_t particle, std::size_t point) {
        m_trails[particle * TRAIL_POINTS + point] = {m_values[X][particle], m_values[Y][particle]};
    };
    // New rings start with all points at the particle's present place, or their trails would reach
    // back to the origin.
    if (auto had = m_trails.size() / TRAIL_POINTS; had < m_colors.size()) {
        m_trails.resize(m_colors.size() * TRAIL_POINTS);
        for (auto i = had; i < m_count; ++i)
            for (std::size_t point = 0; point < TRAIL_POINTS; ++point) write(i, point);
    }
    m_trailTime += seconds;
    // A trail of 0.4 seconds records every 0.05. Move calls this only for a time above 0, which
    // the fmod below needs.
    float every = m_settings.trail.time / TRAIL_POINTS;
    if (m_trailTime < every) return;
    m_trailTime = std::fmod(m_trailTime, every);
    m_trailHead = (m_trailHead + 1) % TRAIL_POINTS;
    for (std::size_t i = 0; i < m_count; ++i) write(i, m_trailHead);
}

// --- the picture

Affine ParticleSystem::Place() const {
    float unit = ArtPixel() * PIXELS_PER_UNIT;
    return unit == 1 ? OwnerPtr()->World() : OwnerPtr()->World() * Affine{unit, 0, 0, unit, {}};
}

void ParticleSystem::Measure() {
    auto& s = m_settings;
    m_bounds = {{INFINITY, INFINITY}, {-INFINITY, -INFINITY}};
    if (!m_count) return;
    float size = 0, speed = 0, growth = 1;
    for (auto& key : s.sizeOverLife.Keys())
        growth = std::max(growth, key.value * 1.2f);  // Curves may swing beyond their keys.
    for (std::size_t i = 0; i < m_count; ++i) {
        m_bounds = m_bounds.With({m_values[X][i], m_values[Y][i]});
        size = std::max(size, m_values[SIZE][i]);
        speed = std::max(speed, std::abs(m_values[SPEED_X][i]) + std::abs(m_values[SPEED_Y][i]));
    }
    // Covers what reaches past the positions: the largest size, the trail at the highest speed,
    // and the sway, whose two sines can differ by 2. The speed here is |x| + |y|, which is never
    // less than the true one: 7 instead of 5 for (3, 4).
    float margin = size * growth * (1 + s.stretch * speed) + speed * s.trail.time + 2 * s.sway * Place().MeanScale();
    m_bounds = {m_bounds.min - Vec2(margin, margin), m_bounds.max + Vec2(margin, margin)};
}

Area ParticleSystem::Bounds() const {
    return m_count && m_settings.space == ParticleSpace::Local ? Place().Bounds(m_bounds) : m_bounds;
}

// One frame's drawing: what all particles share, and the picture of each.
struct ParticleSystem::Sketch {
    const ParticleSystem& p;
    const ParticleSettings& s = p.m_settings;
    const std::array<std::vector<float>, VALUES>& v = p.m_values;
    Affine place = s.space == ParticleSpace::Local ? p.Place() : Affine();
    // Local positions get the object's scale from place. World ones do not, so their sway is
    // scaled here.
    float scale = place.MeanScale(), sway = s.sway * (s.space == ParticleSpace::Local ? 1 : p.Place().MeanScale());
    int columns = std::max(1, s.columns), rows = std::max(1, s.rows), cells = columns * rows;
    int frames = static_cast<int>(s.sprites.size()) * cells;
    Ref<Sprite> dot = SoftDot();
    Look look{s, p.m_color};
    TriangleBatch batch;

    Sketch(const ParticleSystem& p, Painter& painter)
        : p(p), batch(painter, p.m_material ? p.m_material.Get() : PlainMaterial(s.blend), p.m_overrides) {}

    struct Picture {
        const Sprite* sprite;
        Area uv;
        Vec2 size;  // The longer side is 1.
    };

    Picture PictureOf(std::size_t i) const {
        int frame = p.m_frames[i];
        if (s.frames == ParticleFrames::OverLife) frame = static_cast<int>(v[AGE][i] * static_cast<float>(frames));
        const Sprite* sprite = frames ? s.sprites[static_cast<std::size_t>(frame % frames / cells)].Get() : nullptr;
        if (!sprite) return {dot.Ptr(), dot->uv, {1, 1}};
        Vec2 grid(static_cast<float>(columns), static_cast<float>(rows));
        Vec2 cell(sprite->uv.Size().x / grid.x, sprite->uv.Size().y / grid.y);
        Vec2 at(static_cast<float>(frame % cells % columns), static_cast<float>(frame % cells / columns));
        Vec2 size(sprite->pixels.x / grid.x, sprite->pixels.y / grid.y);
        return {sprite,
                {sprite->uv.min + cell * at, sprite->uv.min + cell * (at + Vec2(1, 1))},
                size / std::max({size.x, size.y, 1e-6f})};
    }

    void Draw(std::size_t i) {
        float age = v[AGE][i], lived = age / v[AGING][i], size = v[SIZE][i] * look.Size(age);
        uint32_t color = look.Colored(p.m_colors[i], age);
        Vec2 at(v[X][i], v[Y][i]), speed(v[SPEED_X][i], v[SPEED_Y][i]);
        if (sway != 0) {
            float turns = v[PHASE][i];
            // Subtracting the sine at birth makes the sway start at 0, so that a particle appears
            // on its spot.
            at.x += sway * (std::sin(2 * PI * (turns + s.swayRate * lived)) - std::sin(2 * PI * turns));
        }
        auto picture = PictureOf(i);
        if (s.trail.time > 0) DrawTrail(i, at, size * s.trail.width * scale, color, picture);

        Vec2 up = Up(v[ANGLE][i] + s.turnOverLife.Evaluate(age)), half = picture.size * (size / 2);
        // The motion replaces the particle's own angle, which stays in use at rest. At speed 3, a
        // stretch of 0.5 makes the picture 2.5 times as long.
        if (s.stretch > 0 && speed.LengthSquared() > 0) {
            up = speed.Normalized();
            half.y *= 1 + s.stretch * speed.Length();
        }
        // The cosine narrows the picture and mirrors it when negative. The phase keeps particles
        // from flipping in step.
        if (s.flip != 0) half.x *= std::cos(Radians(360 * v[PHASE][i] + s.flip * lived));
        Vec2 right = Vec2(up.y, -up.x) * half.x;
        up *= half.y;
        batch.Quad(picture.sprite->texture, place * Affine{right.x, right.y, up.x, up.y, at}, {{-1, -1}, {1, 1}},
                   picture.uv, color);
    }

    void DrawTrail(std::size_t i, Vec2 at, float width, uint32_t color, const Picture& picture) {
        if (p.m_trails.size() < p.m_count * TRAIL_POINTS) return;  // Nothing is recorded yet.
        RibbonPoint points[TRAIL_POINTS + 1];
        for (std::size_t k = 0; k <= TRAIL_POINTS; ++k) {
            // Walks the ring from the newest point to the oldest. With the head at 2, k = 1 reads
            // 2, k = 3 reads 0, k = 4 reads 7 and k = 8 reads 3. For k = 0 the particle's present
            // place is used, so the trail stays attached.
            auto back = (p.m_trailHead + TRAIL_POINTS + 1 - k) % TRAIL_POINTS;
            float left = 1 - static_cast<float>(k) / TRAIL_POINTS;
            points[k] = {place * (k ? p.m_trails[i * TRAIL_POINTS + back] : at), width * left,
                         Multiply(color, 0x00FFFFFF | static_cast<uint32_t>(left * 255) << 24)};
        }
        float middle = picture.uv.Center().x;
        DrawRibbon(batch, picture.sprite->texture, {{middle, picture.uv.min.y}, {middle, picture.uv.max.y}}, points);
    }
};

void ParticleSystem::Draw(Painter& painter) {
    if (!m_count) return;
    Sketch sketch(*this, painter);
    for (std::size_t i = 0; i < m_count; ++i) sketch.Draw(i);
    sketch.batch.End();
}

COMPONENT(ParticleSystem);

}  // namespace game
