// For records whose fields are stored under their own names:
//   void PlayerXpThreshold::Describe(Fields& f) { STORED(fromLevel, gainPerLevel); }
#pragma once
#include "engine/core/Fields.h"

#define STORED(...) ::game::data::DescribeStored(f, #__VA_ARGS__, __VA_ARGS__)

namespace game::data {

template <class... T> void DescribeStored(Fields& f, std::string_view names, T&... fields) {
    std::string name;
    auto next = [&] {
        auto end = std::min(names.find(','), names.size());
        name = names.substr(0, end);
        names.remove_prefix(std::min(end + 2, names.size()));  // ", "
        return name.c_str();
    };
    (f(next(), fields), ...);
}

}  // namespace game::data
