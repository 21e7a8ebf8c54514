// The last level of a chapter pays the chapter's chest.
#include "backend/core/Feature.h"
#include "foundation/records/Chapters.h"

namespace game::backend {
namespace {

void GrantChapterChest(Call& call, const Json&, int level) {
    auto& config = call.Config<records::ChapterRewardConfigData>("ChaptersConfig");
    auto chapter = config.GetChapter(level);
    if (!config.IsEnabled() || chapter.EndLevel != level) return;
    if (auto chest = chapter.CompletionBundle()) call.Me().stock.AddBundle(*chest);
}

BACKEND_SAGA_LEVEL_WON(200, GrantChapterChest);

}  // namespace
}  // namespace game::backend
