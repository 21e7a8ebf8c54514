// Runs all tests; with --folder=engine/core those whose files lie there; with --only=Ref those with it in path or name.
#include <gtest/gtest.h>

#include <string>

#include "engine/core/Ref.h"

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
    return filter.empty() ? "-*" : filter;
}

int main(int argc, char** argv) {
    setenv("LC_ALL", "C", 1);  // the game begins in English on every machine
    testing::InitGoogleTest(&argc, argv);
    for (int i = 1; i < argc; ++i) {
        std::string option = argv[i], value = option.substr(option.find('=') + 1);
        if (option.starts_with("--folder="))
            testing::GTEST_FLAG(filter) = FilterOf([&](auto folder, auto) { return folder == value; });
        if (option.starts_with("--only="))
            testing::GTEST_FLAG(filter) =
                FilterOf([&](auto, auto full) { return full.find(value) != std::string::npos; });
    }
    int result = RUN_ALL_TESTS();
    while (game::SweepDestroyed()) {  // what the fixtures themselves held
    }
    return result;
}
