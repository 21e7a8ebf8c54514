// ContentSlot: a place on a screen that features fill. When its object first becomes active, it instantiates every
// template of its folders, in the order of their names.
//   "ContentSlot": { "m_folders": [ "events/*/hud" ] }
#pragma once
#include "engine/scene/Entity.h"

namespace game::ui {

class ContentSlot : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    void Preload();  // Reads the templates now, so that the first visit of a screen does not have to.

protected:
    virtual std::vector<std::string> Folders() const { return m_folders; }

    std::vector<std::string> Templates() const;

private:
    std::vector<std::string> m_folders;
};

}  // namespace game::ui
