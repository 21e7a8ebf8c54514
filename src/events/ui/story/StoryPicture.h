// StoryPicture: a picture that fills its whole page. What does not fit is cut off evenly, or around a focus:
//   "StoryPicture": { "focus": 0.3 }
#pragma once
#include "engine/ui/Image.h"

namespace game::events {

class StoryPicture : public Image {
public:
    void Describe(Fields& f) override;
    void BuildMesh(GraphicMesh& mesh) override;

private:
    float m_focus = 0.5f;  // It is 0 to keep the lower end of a tall picture, and 1 to keep the upper end.
};

}  // namespace game::events
