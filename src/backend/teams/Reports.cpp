// Keeps players' reports of names and chat messages for the operator.
#include "backend/moderation/Moderation.h"
#include "backend/teams/Teams.h"

namespace game::backend {
namespace {

constexpr std::size_t LONGEST_DETAILS = 4000;  // In bytes.

// Both return what the report is about, or "" if the caller may not report it. Messages are numbered by team.
std::string ReportedMessage(Call& call) {
    auto team = MembershipOf(call, call.Me().tag).team;
    int64_t message = call.Body()["messageId"].AsInt();
    bool isOwnToken = call.OwnerOfToken(ChatTokenKind(team), call.Body()["chatToken"].AsText()) == &call.Me();
    return isOwnToken && message > 0 ? "message " + std::to_string(message) + " of " + team : "";
}

std::string ReportedPlayer(Call& call) {
    std::string tag = TextIn(call.Body(), "playerTag");
    bool exists = call.FindPlayerByTag(tag) || MadeUpProfile(call, tag);
    return exists && tag != call.Me().tag ? "player " + tag : "";
}

Answer Report(Call& call) {
    if (Standing::Of(call.Me()).IsKeptOut(call.now)) throw Refusal(403, "The player is banned.");
    auto type = call.Body()["type"].AsText();
    std::string subject = type == "Message" ? ReportedMessage(call) : "";
    // A name that is reported from the chat comes with a message instead of a tag.
    if (type == "Nick") subject = call.Body()["playerTag"] ? ReportedPlayer(call) : ReportedMessage(call);

    Json details;
    for (auto name : {"type", "topic", "reasons", "comments", "seenNick", "teamId"})
        if (auto& value = call.Body()[name]) details.Set(name, value);
    bool isTaken = !subject.empty() && details.Write().size() <= LONGEST_DETAILS;
    if (isTaken) call.db.Run("REPLACE INTO reports VALUES (?, ?, ?, ?)", {call.Me().tag, subject, details, call.now});
    Json answer;
    answer.Set("status", isTaken ? "Success" : "Failed");
    return answer;
}

std::string ListReports(Call& call, const Words&) {
    std::string list;
    for (auto& row : call.db.Rows("SELECT * FROM reports ORDER BY rowid DESC LIMIT 100"))
        list += TextIn(row, "reporter") + " reports " + TextIn(row, "subject") + ": " + TextIn(row, "details") + "\n";
    return list;
}

}  // namespace

BACKEND_TABLES("reports", R"(
    CREATE TABLE reports (reporter TEXT, subject TEXT, details TEXT, created INTEGER, PRIMARY KEY (reporter, subject)))");
BACKEND_PATH(Post, "report", Report);
BACKEND_COMMAND("reports", "", "Lists the newest reports of names and messages.", ListReports);

}  // namespace game::backend
