// Records as JSON files, for the developers' tools.
#pragma once
#include "engine/files/Files.h"
#include "framework/data/JsonHelper.h"

namespace game::data {

class JsonExport {
public:
    [[nodiscard]] static FileResult Export(std::string_view json, const std::string& path) {
        return Files::WriteDurably(path, json);
    }

    template <class T>
    [[nodiscard]] static FileResult Export(const T& toExport, const std::string& path, bool prettyPrint,
                                           bool sortKeys) {
        auto formatting = prettyPrint ? Formatting::Indented : Formatting::None;
        return Export(sortKeys ? JsonHelper::SerializeWithSortedProperties(toExport, formatting)
                               : JsonHelper::Serialize(toExport, formatting),
                      path);
    }

    template <class T>
    [[nodiscard]] static FileResult ExportInLevelPackStyle(const T& toExport, const std::string& path,
                                                           bool prettyPrint) {
        return Export(toExport, path, prettyPrint, /*sortKeys=*/false);
    }

    // Reads fields under their own names, as the game stores them for itself. Throws when there is nothing to read.
    template <class T> static T Import(const std::string& filename) {
        auto file = Files::Read(filename);
        if (!file) throw Error(file.message);
        return FromJson<T>(file.text, JsonForm::Plain);
    }
};

}  // namespace game::data
