// StoredNodes: a list of nodes as a content file holds it.
// A node that cannot be read is noted instead of thrown, so that the container can name it and refuse the whole file.
#pragma once
#include "engine/core/Fields.h"

namespace game::audio {

// Returns a line such as: node 3 "Pop": what went wrong.
std::string DescribeNodeProblem(std::size_t index, const Json& storedNode, const char* problem);

template <class Node> struct StoredNodes {
    void Read(const Json& list) {
        nodes.clear();
        if (list && list.GetKind() != Json::Array) problems.push_back("The nodes must be given as a list.");
        for (std::size_t i = 0; i < list.Items().size(); ++i) {
            try {
                nodes.push_back(ReadNode(list[i]));
            } catch (const Error& error) { problems.push_back(DescribeNodeProblem(i, list[i], error.what())); }
        }
    }

    void Write(Json& list) const {
        list.MakeArray();
        for (auto& node : nodes) {
            node->OnBeforeSerialize();
            Fields fields(Fields::Writing{list.Add({})});
            node->Describe(fields);
        }
    }

    std::vector<Ref<Node>> nodes;
    std::vector<std::string> problems;

private:
    static Ref<Node> ReadNode(const Json& json) {
        if (json.GetKind() != Json::Object) throw Error("A node must be an object.");
        auto node = New<Node>();
        Fields fields(json);
        fields.Strict();
        node->Describe(fields);
        fields.End();
        node->OnAfterDeserialize();
        return node;
    }
};

}  // namespace game::audio

template <class Node> struct game::FieldTypeOf<game::audio::StoredNodes<Node>> {
    using List = audio::StoredNodes<Node>;
    static constexpr FieldType value = {
        [](Fields&, const Json& json, void* list) { static_cast<List*>(list)->Read(json); },
        [](Fields&, Json& json, const void* list) { static_cast<const List*>(list)->Write(json); },
        &detail::Assign<List>};
};
