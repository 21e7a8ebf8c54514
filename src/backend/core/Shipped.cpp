#include "backend/core/Shipped.h"

#include "backend/core/ConfigurationCheck.h"
#include "backend/core/Feature.h"
#include "engine/scene/Content.h"

namespace game::backend {

BACKEND_TABLES("changes", "CREATE TABLE changes (name TEXT PRIMARY KEY, members TEXT, revision INTEGER)");

static Json Merged(Json base, const Json& changes) {
    if (changes.GetKind() != Json::Object || base.GetKind() != Json::Object) return changes;
    for (auto& [name, value] : changes.Members()) base.Set(name, Merged(base[name], value));
    return base;
}

Json Shipped::ChangesOf(const std::string& name) {
    auto row = m_database.Row("SELECT members FROM changes WHERE name = ?", {name});
    return row["members"] ? Json::Parse(row["members"].AsText()) : Json();
}

const Json& Shipped::File(std::string_view path) {
    if (auto known = m_files.find(path); known != m_files.end()) return known->second;
    std::string name(path);
    Json file = Content::ReadShared(name).value_or(Json());
    if (auto changes = ChangesOf(name)) file = Merged(std::move(file), changes);
    ReportEmptyLists(name, file);
    if (GivesItems(name)) file = WithoutUnusableItems(name, file, File("config/ShopSpriteMapping")["m_itemSprites"]);
    return m_files[name] = std::move(file);
}

void Shipped::Change(const std::string& name, const Json& members) {
    m_database.Run("REPLACE INTO changes VALUES (?, ?, ?)", {name, Merged(ChangesOf(name), members), m_revision + 1});
}

void Shipped::ForgetOutdated() {
    int64_t revision = m_database.Row("SELECT max(revision) AS last FROM changes")["last"].AsInt();
    if (std::exchange(m_revision, revision) == revision) return;
    m_files.clear();
    m_decoded.clear();
}

}  // namespace game::backend
