// Level records pack the kind of a bubble into one number: 1 for chained, plus 2 for magic, plus 4 for large.
#pragma once

namespace game::rules {

struct BubbleKind {
    explicit BubbleKind(int code)
        : chained(code % 2 == 1), magic(code == 2 || code == 3 || code > 5), large(code > 3) {}

    bool chained, magic, large;
};

}  // namespace game::rules
