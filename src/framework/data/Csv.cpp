/*
 * Turns comma-separated text into rows of cells and back. ReadCsv cuts the text into lines and
 * each line into fields that still carry their quotes, then appends each field to the table at the
 * current row and column, which move on only while no cell in quotes is open. SplitCsvLine shares
 * the field splitting but sees one line by itself.
 */
#include "framework/data/Csv.h"

#include "engine/core/Game.h"
#include "framework/data/StringUtils.h"

namespace game::data {

// Growing may move the rows, so a Row& taken earlier is not valid afterwards. Asking is enough to
// grow: row 5 of a table with two rows makes six.
CsvTable::Row& CsvTable::GetRow(std::size_t row) {
    if (row >= m_table.size()) m_table.resize(row + 1);
    return m_table[row];
}

void CsvTable::ExpandRow(std::size_t row, std::size_t lastCol) {
    auto& cells = GetRow(row);
    if (lastCol >= cells.size()) cells.resize(lastCol + 1);
}

std::string& CsvTable::Cell(std::size_t i, std::size_t j) {
    ExpandRow(i, j);
    return m_table[i][j];
}

std::string CsvTable::ToString() const {
    std::string text;
    for (auto& row : m_table) {
        for (auto& cell : row) text += (&cell == &row.front() ? "\"" : ",\"") + cell + '"';
        text += '\n';
    }
    return text;
}

// The length of a field in quotes that begins here, 0 for none. Of a doubled quote without a later end, the first one
// is the end.
static std::size_t QuotedLength(std::string_view line) {
    std::size_t end = 0;
    if (!line.starts_with('"')) return 0;
    for (std::size_t i = 1; i < line.size(); ++i) {
        if (line[i] != '"') continue;
        if (i > 1) end = i + 1;
        if (i + 1 == line.size() || line[i + 1] != '"') break;
        ++i;
    }
    return end;
}

static std::vector<std::string_view> FieldsOf(std::string_view line) {  // The fields keep their quotes.
    std::vector<std::string_view> fields;
    while (!line.empty()) {
        auto length = QuotedLength(line);
        if (length == 0) length = std::min(line.find_first_of(",\r\n"), line.size());
        fields.push_back(line.substr(0, length));
        // An empty field has length 0, and the 1 taken here is its own separator, so the next line
        // must not take another. Thus "a,,b" gives a, an empty field and b.
        line.remove_prefix(std::min(line.size(), std::max<std::size_t>(1, length)));
        if (length > 0 && line.starts_with(',')) line.remove_prefix(1);
    }
    return fields;
}

std::vector<std::string> CsvReader::SplitCsvLine(std::string_view line) {
    std::vector<std::string> result;
    for (auto field : FieldsOf(line)) {
        // For an empty field both lengths are 0 and quoted is true; without the check for empty,
        // substr(1) would throw.
        bool quoted = QuotedLength(field) == field.size();
        result.emplace_back(quoted && !field.empty() ? field.substr(1, field.size() - 2) : field);
    }
    return result;
}

static std::vector<std::string_view> Lines(std::string_view text) {
    std::vector<std::string_view> lines;
    for (;;) {
        auto end = text.find_first_of("\r\n");
        lines.push_back(text.substr(0, end));
        if (end == text.npos) return lines;
        text.remove_prefix(end + (text.substr(end).starts_with("\r\n") ? 2 : 1));
    }
}

CsvTable CsvReader::ReadCsv(std::string_view csvText) {
    CsvTable table;
    std::size_t row = 0, column = 0;
    bool open = false;  // A field in quotes goes on.
    for (auto line : Lines(csvText)) {
        if (!open) column = 0;
        for (auto field : FieldsOf(line)) {
            bool begins = field.starts_with('"'), ends = field.ends_with('"') && (open || field.size() > 1);
            std::string text = (open ? "\n" : "") + std::string(field);
            if (begins) text.erase(0, 1);
            if (ends) text.pop_back();
            // While a cell is open, row and column stay. The line "a without an end quote, then
            // the line b",c fill cell 0 with a, a line break and b, and cell 1 with c.
            open = (open || begins) && !ends;
            table.SetOrConcat(row, column, text);
            if (!open) ++column;
        }
        if (!open) ++row;
    }
    return table;
}

int CsvReader::GetIntValue(std::string_view data) { return StringUtils::ParseInt(data).value_or(0); }

}  // namespace game::data
