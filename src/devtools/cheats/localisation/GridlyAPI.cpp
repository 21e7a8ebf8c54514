/*
 * Reads, writes and deletes the records of a view over HTTP, and uploads files to single cells.
 * The record calls build their address with GetViewUrl, go through Send, which blocks, and compare
 * the status with the one code they expect; a mismatch ends in Fail, which logs and throws. Large
 * sets travel in batches, between which the caller hears of the progress and may cancel. The
 * upload builds its own multipart request and is awaited instead. The object keeps only the
 * address and the key, so calls share no changing state.
 */
#include "devtools/cheats/localisation/GridlyAPI.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "engine/net/Transport.h"
#include "engine/net/UrlText.h"
#include "framework/data/DateTime.h"
#include "framework/data/StoredFields.h"

namespace game::devtools {
namespace {

// Each operation accepts exactly one of these: OK for reading, CREATED for posting, NO_CONTENT for
// deleting. Another success code, such as 200 for a post, counts as a failure.
enum Status { OK = 200, CREATED = 201, NO_CONTENT = 204 };

// Within a header's quotes, a quote or a line end would begin something new.
std::string QuotedName(std::string name) {
    std::string quoted;
    for (char c : name) quoted += c == '"' ? "%22" : c == '\r' ? "%0D" : c == '\n' ? "%0A" : std::string{c};
    return quoted;
}

std::string Joined(const std::vector<std::string>& parts, const char* separator) {
    std::string text;
    for (auto& part : parts) text += (text.empty() ? "" : separator) + part;
    return text;
}

}  // namespace

GridlyAPI::GridlyAPI(std::string baseUrl, std::string apiKey)
    : m_baseUrl(std::move(baseUrl)), m_apiKey(std::move(apiKey)) {
    // The member is checked, not the parameter, which has been moved from by now.
    if (!Transport::Accepts(m_baseUrl)) throw GridlyException("The translators' service needs an https address.");
}

HttpAnswer GridlyAPI::Send(HttpMethod method, const std::string& url, const std::string& body) const {
    return Http::SendAndWait(
        {.method = method,
         .url = url,
         .headers = {{"Authorization", "ApiKey " + m_apiKey}, {"Content-Type", "application/json"}},
         .body = body});
}

void GridlyAPI::Fail(const char* operation, const HttpAnswer& answer) {
    // The service's full answer goes to the log only. The exception carries the operation, the
    // status and the outcome, and that is also the text a Retry callback gets.
    LogError(answer.body.empty() ? answer.problem : answer.body);
    throw GridlyException(
        fmt::format("GridlyAPI.{} failed ({}): {}", operation, answer.status, ToString(answer.outcome)));
}

std::string GridlyAPI::GetViewUrl(const std::string& viewId, const std::vector<std::string>& columnIds,
                                  const std::optional<Page>& page, const Json& query) const {
    std::vector<std::string> parts, escapedColumns;
    // Columns are escaped one by one before they are joined, so the commas between them stay
    // plain: enUS and deDE give "columnIds=enUS,deDE".
    for (auto& column : columnIds) escapedColumns.push_back(EscapeUrl(column));
    if (!columnIds.empty()) parts.push_back("columnIds=" + Joined(escapedColumns, ","));
    if (query) parts.push_back("query=" + EscapeUrl(query.Write()));
    if (page) parts.push_back("page=" + EscapeUrl(ToJson(*page)));
    return m_baseUrl + "/views/" + EscapeUrl(viewId) + "/records" + (parts.empty() ? "" : "?") + Joined(parts, "&");
}

// The unescaping must come before the parsing, as "\U" is no valid escape in JSON.
GridlyAPI::Records GridlyAPI::ParseRecords(const std::string& body) { return FromJson<Records>(UnescapeUnicode(body)); }

GridlyAPI::Records GridlyAPI::GetView(const std::string& viewId, const std::vector<std::string>& columnIds,
                                      const Page& page) const {
    auto answer = Send(HttpMethod::Get, GetViewUrl(viewId, columnIds, page));
    if (answer.status != OK) Fail("GetView", answer);
    return ParseRecords(answer.body);
}

std::optional<GridlyAPI::Records> GridlyAPI::GetFullView(const std::string& viewId,
                                                         const std::vector<std::string>& columnIds,
                                                         const Progress& onProgress, const Json& query) const {
    Records all;
    std::optional<int64_t> total;
    // The answer to this first call is ignored. Cancelling is possible from the first batch on.
    if (onProgress) onProgress(0);
    // The total is unknown until the first page is there, so at least one request is sent. With
    // 2500 records the offsets are 0, 1000 and 2000, and the progress is 0.4, 0.8 and 1. The
    // offset is the number of records received, so a page shorter than the limit leaves no gap.
    while (!total || std::ssize(all) < *total) {
        auto answer =
            Send(HttpMethod::Get, GetViewUrl(viewId, columnIds, Page{.offset = static_cast<int>(all.size())}, query));
        if (answer.status != OK) Fail("GetView", answer);
        auto records = answer.body.empty() ? Records() : ParseRecords(answer.body);
        if (records.empty()) break;  // Whatever the total says, there is no more.
        std::ranges::move(records, std::back_inserter(all));
        if (!total) total = Json(answer.Header("X-Total-Count")).AsInt();
        double done = *total > 0 ? static_cast<double>(all.size()) / static_cast<double>(*total) : 1;
        // Cancelling drops what was loaded. The caller can tell this from an empty view, which
        // returns an empty list.
        if (onProgress && onProgress(done)) return {};
    }
    return all;
}

void GridlyAPI::PostRecords(const std::string& viewId, const Records& records, const Progress& onProgress,
                            const Retry& checkRetry) const {
    if (onProgress) onProgress(0);
    std::size_t sent = 0;
    while (sent < records.size()) {
        // The last batch takes the rest: 2500 records go out as 1000, 1000 and 500.
        auto count = std::min<std::size_t>(FULL_UPLOAD_BATCH_SIZE, records.size() - sent);
        auto first = records.begin() + static_cast<std::ptrdiff_t>(sent);
        Records batch(first, first + static_cast<std::ptrdiff_t>(count));
        PostRecordsBatch(viewId, batch, checkRetry);
        sent += count;
        bool isLast = sent == records.size();
        // Cancelling only stops further batches; those already sent stay with the service. After
        // the last one there is nothing left to cancel, so the final call below ignores its
        // answer.
        if (!isLast && onProgress && onProgress(static_cast<double>(sent) / static_cast<double>(records.size())))
            return;
    }
    if (onProgress && !records.empty()) onProgress(1);
}

void GridlyAPI::PostRecordsBatch(const std::string& viewId, Records& batch, const Retry& checkRetry) const {
    while (true) {
        auto answer = Send(HttpMethod::Post, GetViewUrl(viewId), ToJson(batch));
        if (answer.status == CREATED) return;
        try {
            // Fail throws, and the exception is caught at once to offer its text to checkRetry.
            // The same batch is sent again for as long as that returns true; otherwise, or without
            // a callback, the exception goes on to the caller.
            Fail("PostRecordsBatch", answer);
        } catch (const GridlyException& problem) {
            if (!checkRetry || !checkRetry(problem.what())) throw;
        }
    }
}

void GridlyAPI::DeleteRecords(const std::string& viewId, const std::vector<std::string>& ids) const {
    Json body;
    body.Set("ids", WriteJson(ids));
    // Address and view are the same as for posting; the method and the body make the difference.
    // All ids go out in one request.
    auto answer = Send(HttpMethod::Delete, GetViewUrl(viewId), body.Write());
    if (answer.status != NO_CONTENT) Fail("DeleteRecords", answer);
}

// The strings are taken by value, because a coroutine may outlive the caller's own.
Task<GridlyAPI::BinaryFileInfo> GridlyAPI::PostBinaryFile(std::string viewId, std::string recordId,
                                                          std::string columnId, std::string fileName,
                                                          std::string filePath, std::string mimeType) const {
    auto file = Files::Read(filePath);
    if (!file) throw GridlyException(file.message);
    auto boundary = fmt::format("---------------------------{:x}", data::DateTime::Now().ticks);
    HttpRequest request{.method = HttpMethod::Post,
                        .url = m_baseUrl + "/views/" + EscapeUrl(viewId) + "/files?recordId=" + EscapeUrl(recordId) +
                               "&columnId=" + EscapeUrl(columnId),
                        .headers = {{"Authorization", "ApiKey " + m_apiKey},
                                    {"Content-Type", "multipart/form-data; boundary=" + boundary}}};
    // In the body each boundary line starts with two more dashes than the header names, and the
    // closing one also ends in two. The blank line after Content-Type separates the part's headers
    // from the file's bytes.
    request.body = fmt::format(
                       "\r\n--{}\r\nContent-Disposition: form-data; name=\"file\"; filename=\"{}\"\r\n"
                       "Content-Type: {}\r\n\r\n",
                       boundary, QuotedName(fileName), QuotedName(mimeType)) +
                   file.text + "\r\n--" + boundary + "--\r\n";
    auto answer = co_await Http::Send(std::move(request));
    if (!answer) Fail("PostBinaryFile", answer);
    co_return FromJson<BinaryFileInfo>(answer.body);
}

std::string GridlyAPI::UnescapeUnicode(const std::string& text) {
    // Standard escapes are read by the parser. Only the service's own "\U" is unknown to it.
    std::string standard = text;
    for (std::size_t at = 0; (at = standard.find('\\', at)) != std::string::npos; at += 2)
        if (at + 1 < standard.size() && standard[at + 1] == 'U') standard[at + 1] = 'u';
    return standard;
}

void GridlyTools::ViewConfig::Describe(Fields& f) {
    STORED(apiKey, importViews, uploadView, lqaView, statusColumnId, jobTagColumnId, proofreadColumnId);
    STORED(customUploadViews);
}

}  // namespace game::devtools
