#include "engine/particles/ParticleSettings.h"

#include "engine/core/Game.h"

namespace game {

Color ColorCurve::Evaluate(float time) const {
    if (keys.empty()) return {};
    if (!(time > keys.front().time)) return keys.front().color;
    for (std::size_t i = 1; i < keys.size(); ++i)
        if (time < keys[i].time)
            return Lerp(keys[i - 1].color, keys[i].color,
                        (time - keys[i - 1].time) / (keys[i].time - keys[i - 1].time));
    return keys.back().color;
}

void ParticleSettings::Describe(Fields& f) {
    f("duration", duration)("loop", loop)("delay", delay)("autoplay", autoplay)("prewarm", prewarm);
    f("unscaled", unscaled)("pace", pace);
    f("rate", rate)("rateOverDistance", rateOverDistance)("bursts", bursts)("most", most);
    f("shape", shape)("life", life)("speed", speed)("size", size)("turn", turn)("spin", spin);
    f("colors", colors)("alpha", alpha);
    f("space", space)("gravity", gravity)("drag", drag)("sway", sway)("swayRate", swayRate);
    f("sizeOverLife", sizeOverLife)("alphaOverLife", alphaOverLife)("turnOverLife", turnOverLife)("colorOverLife",
                                                                                                  colorOverLife);
    f("sprites", sprites)("columns", columns)("rows", rows)("frames", frames)("blend", blend);
    f("flip", flip)("stretch", stretch)("trail", trail);
}

namespace detail {

constexpr FieldType spreadType = {[](Fields& f, const Json& j, void* p) {
                                      auto& spread = *static_cast<Spread*>(p);
                                      if (j.GetKind() == Json::Array) {
                                          ReadNumbers(f, j, &spread.min, 2, 2);
                                      } else if (j) {
                                          floatType.read(f, j, &spread.min);
                                          spread.max = spread.min;
                                      }
                                  },
                                  [](Fields& f, Json& j, const void* p) {
                                      auto& spread = *static_cast<const Spread*>(p);
                                      if (spread.min == spread.max)
                                          floatType.write(f, j, &spread.min);
                                      else
                                          WriteNumbers(j.MakeArray(), &spread.min, 2);
                                  },
                                  &Assign<Spread>};

constexpr FieldType colorCurveType = {
    [](Fields& f, const Json& j, void* p) {
        if (j && j.GetKind() != Json::Array) f.Fail("a list of colours", j);
        auto& keys = static_cast<ColorCurve*>(p)->keys;
        keys.clear();
        for (auto& item : j.Items()) {
            Fields::Step step(f, {{}, keys.size()});
            bool timed = item.GetKind() == Json::Array;
            auto& key = keys.emplace_back();
            key.time = static_cast<float>(keys.size() - 1) / static_cast<float>(std::max<std::size_t>(1, j.Size() - 1));
            if (timed) floatType.read(f, item[0], &key.time);
            ReadColor(f, timed ? item[1] : item, &key.color);
        }
        std::stable_sort(keys.begin(), keys.end(), [](auto& a, auto& b) { return a.time < b.time; });
    },
    [](Fields& f, Json& j, const void* p) {
        j.MakeArray();
        for (auto& key : static_cast<const ColorCurve*>(p)->keys) {
            auto& item = j.Add(Json().MakeArray());
            floatType.write(f, item.Add({}), &key.time);
            item.Add(key.color.Text());
        }
    },
    &Assign<ColorCurve>};

}  // namespace detail

}  // namespace game
