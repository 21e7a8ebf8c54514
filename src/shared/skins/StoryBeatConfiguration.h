// StoryBeatConfiguration: the pictures of a pass's story, in their order. It lies in the bundle that holds them, under
// the name "StoryBeatsConfiguration".
#pragma once
#include "engine/scene/Assets.h"
#include "foundation/records/Display.h"

namespace game::skins {

class StoryBeatConfiguration : public ConfigAsset {
public:
    void Describe(Fields& f) override { f("m_storyBeatsUIData", m_storyBeatsUIData); }

    const records::StoryBeatUIData& GetStoryBeatUIData() const { return m_storyBeatsUIData; }

private:
    records::StoryBeatUIData m_storyBeatsUIData;
};

}  // namespace game::skins
