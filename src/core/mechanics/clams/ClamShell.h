// ClamShell holds what all clams share: the two flags of their record, their skins and their animations.
#pragma once
#include "core/level/format/ElementRecords.h"
#include "engine/scene/Entity.h"

namespace game::objects {
class SkeletalAnimator;
}

namespace game::mechanics {

struct ClamShell {
    void Describe(Fields& f);
    void Read(const level::BrambleBirdData& data);
    void Write(level::BrambleBirdData& data) const;

    // Pins a static clam, chooses the skin of the family, such as "Basic-Static-BP", and shows the shell closed.
    void Load(const Ref<Entity>& clam, const std::string& skinFamily) const;
    bool LetGo(const Ref<Entity>& clam, const std::string& skinFamily);  // Returns whether the clam was static.
    void PlayOpening() const;
    void PlayClosing() const;

    Ref<objects::SkeletalAnimator> animator;
    bool isStatic = false, isBirdProof = false;

private:
    void Hold(const Ref<Entity>& clam, const std::string& skinFamily) const;
};

}  // namespace game::mechanics
