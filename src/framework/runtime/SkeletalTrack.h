// SkeletalTrack: has a puppet play along with a ClipPlayer, which may be slowed down, stopped and set to any time.
//   "SkeletalTrack": { "timeline": "#Intro", "skeleton": "#Bird", "clips": [
//       { "start": 1, "end": 3, "animationName": "Attack" } ] }
// Between its clips the puppet goes on by itself.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Component.h"

namespace game::runtime {

struct SkeletalClip {
    double start = 0, end = 0;  // In seconds of the timeline.
    std::string animationName;
    bool loop = false;
    float offset = 0;  // These seconds of the animation are left out.

    void Describe(Fields& f) {
        f("start", start)("end", end)("animationName", animationName)("loop", loop)("offset", offset);
    }
};

class SkeletalTrack : public Component {
public:
    void Describe(Fields& f) override { f("timeline", m_timeline)("skeleton", m_skeleton)("clips", m_clips); }

    void OnLateFrame() override;

    void OnDisabled() override { Show(nullptr, 0); }

private:
    void Show(const SkeletalClip* clip, double time);
    Ref<ClipPlayer> m_timeline;
    Ref<Puppet> m_skeleton;
    std::vector<SkeletalClip> m_clips;
    const SkeletalClip* m_shown = nullptr;
    double m_time = 0;  // The timeline's time when it was last shown.
};

}  // namespace game::runtime
