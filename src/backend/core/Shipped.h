// Shipped gives the backend the game's content files, with the changes that an operator made to them.
#pragma once
#include <map>

#include "backend/core/Database.h"

namespace game::backend {

class Shipped {
public:
    explicit Shipped(Database& database) : m_database(database) {}

    // The name has no extension, as in "config/RewardConfig". A missing file gives null.
    const Json& File(const std::string& name);
    // Merges members into a file, for all later requests. Null undoes all changes of the file.
    void Change(const std::string& name, const Json& members);

    void ForgetOutdated();  // Another process may have made changes. Call it before each request.

private:
    Json ChangesOf(const std::string& name);

    Database& m_database;
    std::map<std::string, Json> m_files;
    int64_t m_revision = 0;
};

}  // namespace game::backend
