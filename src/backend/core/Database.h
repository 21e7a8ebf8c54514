// Database is the backend's SQLite file. Values go in and come out as Json; a row is an object with a member per
// column.
//   auto row = db.Row("SELECT name FROM teams WHERE id = ?", {id});      if (row) Use(row["name"].AsText());
// The SQL function lowerCase(text) knows the letters of all scripts.
#pragma once
#include <initializer_list>
#include <memory>

#include "engine/core/Json.h"

namespace game::backend {

// Only a literal compiles, so no text from outside can become part of a statement.
struct Sql {
    consteval Sql(const char* literal) : text(literal) {}

    const char* text;
};

class Database {
public:
    using Values = std::initializer_list<Json>;  // An array or an object is stored as its text.

    // An empty path keeps the data in memory. A damaged file is set aside, and a new one is made.
    explicit Database(const std::string& path);
    ~Database();

    bool WasSetAside() const { return m_wasSetAside; }

    std::vector<Json> Rows(Sql sql, Values values = {});
    Json Row(Sql sql, Values values = {});  // Returns null if there is none.
    int Run(Sql sql, Values values = {});   // Returns the number of changed rows.
    void RunScript(Sql statements);

    // Changes whenever another connection has written to the file. It is up to date only inside a transaction.
    int64_t ForeignRevision();

    // Commits if the work returns, and changes nothing if it throws.
    void Transaction(const std::function<void()>& work);

private:
    struct Connection;
    std::unique_ptr<Connection> m_connection;
    bool m_wasSetAside = false;
};

}  // namespace game::backend
