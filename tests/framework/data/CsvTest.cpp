#include "framework/data/Csv.h"

#include "Support.h"

namespace game::data {
namespace {

class CsvTest : public GameTest {};

TEST_F(CsvTest, ReadsCellsAsTheirQuotesSay) {
    struct {
        const char *text, *table;
    } cases[] = {
        {"a,b\r\nc", "\"a\",\"b\"\n\"c\"\n"},
        {"a,,b", "\"a\",\"\",\"b\"\n"},
        {",a,", "\"\",\"a\"\n"},
        {"\"a, b\",\"c\"\"d\",\"\"", "\"a, b\",\"c\"\"d\",\"\"\n"},
        {"x,\"abc\ndef\",y", "\"x\",\"abc\ndef\",\"y\"\n"},
        {"x,\"abc\ndef,ghi\",y", "\"x\",\"abc\ndef\nghi\",\"y\"\n"},
        {"a\r\rb\n\n", "\"a\"\n\n\"b\"\n"},
        {"\"\nabc\"", "\"\nabc\"\n"},
        {"", ""},
    };

    for (auto& c : cases) EXPECT_EQ(CsvReader::ReadCsv(c.text).ToString(), c.table) << c.text;
    EXPECT_EQ(CsvReader::SplitCsvLine("\"a,\"\"\"b\"c,"), (std::vector<std::string>{"a,\"\"", "b\"c"}));
    EXPECT_EQ(CsvReader::GetIntValue(" 12 ") + CsvReader::GetIntValue("1.5") + CsvReader::GetIntValue(""), 12);
}

TEST_F(CsvTest, ATableGrowsToTheCellThatIsAskedFor) {
    CsvTable table;
    EXPECT_EQ(table.Cell(5, 3), "");
    EXPECT_EQ(table.RowsCount(), 6u);
    EXPECT_EQ(table.GetRow(5).size(), 4u);
    EXPECT_TRUE(table.GetRow(4).empty());
}

}  // namespace
}  // namespace game::data
