// StoryPicture: a picture that fills its whole page. What does not fit is cut off evenly.
#pragma once
#include "engine/ui/Image.h"

namespace game::events {

class StoryPicture : public Image {
public:
    void BuildMesh(GraphicMesh& mesh) override;
};

}  // namespace game::events
