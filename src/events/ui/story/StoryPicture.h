// StoryPicture: a picture of a story that fills its page from top to bottom. A narrow page shows its middle. On a wide
// page, a dark enlargement of the picture fills both sides.
#pragma once
#include "engine/ui/Image.h"

namespace game::events {

class StoryPicture : public Image {
public:
    void BuildMesh(GraphicMesh& mesh) override;
};

}  // namespace game::events
