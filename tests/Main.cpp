// Runs all tests; with --folder=engine/core those whose files lie there; with --only=ref those with it in path or name,
// whatever the case of the letters. It fails if there are none.
#include <gtest/gtest.h>

#include <cstdio>
#include <string>

#include "engine/core/Ref.h"
#include "engine/core/Text.h"

template <class F> static std::string FilterOf(F&& wanted) {
    std::string filter;
    auto& all = *testing::UnitTest::GetInstance();
    for (int s = 0; s < all.total_test_suite_count(); ++s) {
        auto& suite = *all.GetTestSuite(s);
        for (int t = 0; t < suite.total_test_count(); ++t) {
            std::string file = suite.GetTestInfo(t)->file();
            file.erase(0, file.rfind("tests/") + 6);
            std::string name = std::string(suite.name()) + "." + suite.GetTestInfo(t)->name();
            if (wanted(file.substr(0, file.rfind('/')), file + " " + name)) filter += name + ":";
        }
    }
    return filter;
}

int main(int argc, char** argv) {
    setenv("LC_ALL", "C", 1);  // The game begins in English on every machine.
    testing::InitGoogleTest(&argc, argv);
    for (int i = 1; i < argc; ++i) {
        std::string option = argv[i], value = option.substr(option.find('=') + 1);
        bool isFolder = option.starts_with("--folder=");
        if (!isFolder && !option.starts_with("--only=")) continue;
        auto filter = FilterOf([&](const std::string& folder, const std::string& full) {
            return isFolder ? folder == value : game::ToLower(full).find(game::ToLower(value)) != std::string::npos;
        });
        if (filter.empty()) {
            std::fprintf(stderr, "No test has \"%s\" in its folder or name.\n", value.c_str());
            return 1;
        }
        testing::GTEST_FLAG(filter) = filter;
    }
    int result = RUN_ALL_TESTS();
    while (game::SweepDestroyed()) {  // The fixtures may have held some.
    }
    return result;
}
