// Shipped gives the backend the game's content files, with the changes that an operator made to them.
#pragma once
#include <any>
#include <map>

#include "backend/core/Database.h"

namespace game::backend {

class Shipped {
public:
    explicit Shipped(Database& database) : m_database(database) {}

    // The name has no extension, as in "config/RewardConfig". A missing file gives null.
    const Json& File(std::string_view name);
    // Merges members into a file, for all later requests. A list replaces the one in the file, but products are merged
    // one by one. Null undoes all changes of the file. A member that has another type than in the file is refused, and
    // so is a number below -1. Returns "", or lines for the operator that name unknown members and lists that have
    // become shorter.
    std::string Change(const std::string& name, const Json& members);

    // Keeps what a caller has made of a file, until any file changes.
    std::any& Decoded(const std::string& key) { return m_decoded[key]; }

    void ForgetOutdated();  // Another process may have made changes. Call it before each request.

private:
    Json ChangesOf(const std::string& name);

    Database& m_database;
    std::map<std::string, Json, std::less<>> m_files;
    std::map<std::string, std::any> m_decoded;
    int64_t m_revision = 0;
};

}  // namespace game::backend
