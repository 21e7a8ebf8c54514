#include "foundation/records/Presentation.h"

#include "engine/core/Game.h"
#include "engine/puppet/PuppetData.h"
#include "engine/render/Material.h"
#include "engine/scene/Entity.h"

namespace game::records {

void TemplateInfo::Describe(Fields& f) { f("guid", Guid)("tag", Tag)("templateReference", TemplateReference); }

void SkeletalData::Describe(Fields& f) { f("SkeletonData", SkeletonData)("Material", Material); }

void SpellData::Describe(Fields& f) {
    f("campaignName", campaignName)("brandUrl", brandUrl)("difficultiesNotAllowed", difficultiesNotAllowed);
    f("requiredLevelsBeforeImpression", requiredLevelsBeforeImpression);
    f("movesBeforeNewBooster", movesBeforeNewBooster)("assetBundle", assetBundle)("levelsRange", levelsRange);
}

}  // namespace game::records
