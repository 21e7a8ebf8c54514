// Packs the levels of content/levels as the game reads them:   levels CONTENT GENERATED
#include <cstdio>
#include <stdexcept>

#include "levels/Packs.h"

int main(int argc, char** argv) {
    try {
        if (argc != 3) throw std::invalid_argument("levels CONTENT GENERATED");
        WritePacks(FindPacks(argv[1]), argv[1], argv[2]);
        WriteRows(argv[1], argv[2]);
        return 0;
    } catch (const std::exception& e) {
        std::fprintf(stderr, "levels: %s\n", e.what());
        return 1;
    }
}
