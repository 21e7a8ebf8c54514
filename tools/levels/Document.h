// Document: a level as designers write it, turned into the record that the game reads. content/levels/README.md tells
// how.
//   Document document(templates);   document.Add("content/levels", "basics/Hilltop");   auto level = document.Read();
#pragma once
#include <map>
#include <string>

#include "core/level/format/LevelData.h"
#include "engine/core/Json.h"

class Document {
public:
    using Names = std::map<std::string, game::Json, std::less<>>;  // A name means a template, a colour or the like.
    static Names ReadNames(const std::string& contentFolder);
    static Names NamesIn(const game::Json& registry);

    explicit Document(const Names& names) : m_names(names) {}

    void Add(const std::string& folder, const std::string& name);  // It comes after the file that it uses.
    void AddContents(const std::string& folder, const game::Json& json);
    game::Ref<game::level::LevelData> Read() const;  // Throws an error that lists all mistakes.

private:
    void Place(game::Json object);
    game::Json Named(const game::Json& value) const;
    void Lay(game::Json& below, const game::Json& value) const;

    const Names& m_names;
    game::OrderedMap<std::string, game::Json> m_members;
    int64_t m_lastId = 0;
};
