// Comma-separated texts as tables of cells, for tools.
//   auto table = CsvReader::ReadCsv(text);   for (size_t i = 0; i < table.RowsCount(); ++i) Use(table.Cell(i, 2));
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace game::data {

class CsvTable {  // It grows to whatever cell is asked for. Rows may differ in length.
public:
    using Row = std::vector<std::string>;

    std::size_t RowsCount() const { return m_table.size(); }

    std::string& Cell(std::size_t i, std::size_t j);  // The row comes first.
    Row& GetRow(std::size_t row);
    void ExpandRow(std::size_t row, std::size_t lastCol);

    void SetOrConcat(std::size_t i, std::size_t j, std::string_view text) { Cell(i, j) += text; }

    std::string ToString() const;  // Each cell is in quotes. Quotes within are not doubled.

private:
    std::vector<Row> m_table;
};

class CsvReader {
public:
    // A cell in quotes may go on over several lines. Within quotes a doubled quote stays doubled.
    static CsvTable ReadCsv(std::string_view csvText);
    static std::vector<std::string> SplitCsvLine(std::string_view line);  // An empty last cell is left out.
    static int GetIntValue(std::string_view data);                        // 0 when it is no whole number
};

}  // namespace game::data
