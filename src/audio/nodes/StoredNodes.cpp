/*
 * Turns a failed node into one readable line with its index, its name and the problem.
 */
#include "audio/nodes/StoredNodes.h"

#include <fmt/format.h>

namespace game::audio {

std::string DescribeNodeProblem(std::size_t index, const Json& storedNode, const char* problem) {
    constexpr std::string_view NAME_ENTRY = "NodeName: ";
    auto name = storedNode["NodeName"]["_storedValue"].AsText();  // Legacy nodes keep their name here.
    // The last matching entry wins, also over the legacy name: "NodeName: Pop" gives Pop.
    for (auto& entry : storedNode["_serializedParameters"].Items())
        if (auto text = entry["P"].AsText(); text.starts_with(NAME_ENTRY)) name = text.substr(NAME_ENTRY.size());
    return fmt::format("node {} \"{}\": {}", index, name, problem);
}

}  // namespace game::audio
