// For tests that play some kinds of live events, but do not belong to them: they stay when such a kind is deleted.
//   NeedKinds("arena,rusk");    skips the test if the server lacks one of them
#pragma once
#include <gtest/gtest.h>

#include "backend/events/Calendar.h"
#include "engine/core/Text.h"

namespace game {

inline void NeedKinds(std::string_view names) {
    auto& kinds = backend::Registered<backend::RegisteredKind>::All();
    for (auto name : Split(names, ',')) {
        if (std::ranges::count(kinds, name, &backend::RegisteredKind::order)) continue;
        [&] { GTEST_SKIP() << "There is no kind of event \"" << name << "\"."; }();
        // This exception ends a test, and does not count as a failure.
        throw testing::AssertionException({testing::TestPartResult::kSkip, __FILE__, __LINE__, ""});
    }
}

}  // namespace game
