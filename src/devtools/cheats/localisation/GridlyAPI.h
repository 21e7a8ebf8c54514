// GridlyAPI is the client of the translators' service, which keeps one record for each text and one column for each
// language. Developers' tools call it, and no game code does. All calls but the upload of a file block their thread.
//   auto api = New<GridlyAPI>(url, key);   auto records = api->GetFullView("view", {"enUS", "deDE"}, {});
#pragma once
#include "engine/core/Fields.h"
#include "engine/core/Task.h"
#include "engine/net/Http.h"

namespace game::devtools {

class GridlyAPI : public Object {
public:
    static constexpr int FULL_DOWNLOAD_BATCH_SIZE = 1000, FULL_UPLOAD_BATCH_SIZE = 1000;

    // Members name their values as the service does.
    ENUM_MEMBER(DependencyStatus, unset, upToDate, outOfDate)

    struct GridlyException : Error {
        using Error::Error;
    };

    struct Page {
        int offset = 0, limit = FULL_DOWNLOAD_BATCH_SIZE;

        void Describe(Fields& f) { f("offset", offset)("limit", limit); }
    };

    struct Cell {
        std::string columnId;
        Json value;
        DependencyStatus dependencyStatus = DependencyStatus::unset;

        void Describe(Fields& f) { f("columnId", columnId)("value", value)("dependencyStatus", dependencyStatus); }
    };

    struct Record {
        std::string id;  // The key of the text.
        std::string path;
        std::vector<Cell> cells;

        void Describe(Fields& f) { f("id", id)("path", path)("cells", cells); }
    };

    struct BinaryFileInfo {
        std::string id, originalName, contentType;
        int64_t size = 0;

        void Describe(Fields& f) {
            f("id", id)("originalName", originalName)("contentType", contentType)("size", size);
        }
    };

    using Records = std::vector<Record>;
    using Progress = std::function<bool(double)>;  // Gets the part that is done. Returning true cancels.
    using Retry = std::function<bool(const std::string& problem)>;

    // The address ends in the version, as in "https://example.com/v1". There is no default.
    GridlyAPI(std::string baseUrl, std::string apiKey);

    std::string GetViewUrl(const std::string& viewId, const std::vector<std::string>& columnIds = {},
                           const std::optional<Page>& page = {}, const Json& query = {}) const;
    Records GetView(const std::string& viewId, const std::vector<std::string>& columnIds, const Page& page) const;
    // Returns nothing if it was cancelled.
    std::optional<Records> GetFullView(const std::string& viewId, const std::vector<std::string>& columnIds,
                                       const Progress& onProgress, const Json& query = {}) const;
    void PostRecords(const std::string& viewId, const Records& records, const Progress& onProgress = {},
                     const Retry& checkRetry = {}) const;
    void DeleteRecords(const std::string& viewId, const std::vector<std::string>& ids) const;
    Task<BinaryFileInfo> PostBinaryFile(std::string viewId, std::string recordId, std::string columnId,
                                        std::string fileName, std::string filePath, std::string mimeType) const;

    static std::string UnescapeUnicode(const std::string& text);

private:
    HttpAnswer Send(HttpMethod method, const std::string& url, const std::string& body = "") const;
    void PostRecordsBatch(const std::string& viewId, Records& batch, const Retry& checkRetry) const;
    [[noreturn]] static void Fail(const char* operation, const HttpAnswer& answer);
    static Records ParseRecords(const std::string& body);

    std::string m_baseUrl, m_apiKey;
};

// The settings of the workflows with the translators' service.
struct GridlyTools {
    ENUM_MEMBER(TranslationStatus, None, Unproofed, ReadyToBeTranslated, ToBeVerified, Verified)

    struct LocaleConfig {
        std::string columnId, screenshotColumnId;

        void Describe(Fields& f) { f("columnId", columnId)("screenshotColumnId", screenshotColumnId); }
    };

    struct CustomUploadView {
        std::string keyRegex, viewId;  // Texts whose key matches go to that view.

        void Describe(Fields& f) { f("keyRegex", keyRegex)("viewId", viewId); }
    };

    struct ViewConfig {
        std::string apiKey;
        std::vector<std::string> importViews;
        std::string uploadView, lqaView, statusColumnId, jobTagColumnId, proofreadColumnId;
        std::vector<CustomUploadView> customUploadViews;

        void Describe(Fields& f);
    };

    struct PostScreenshotIdData {
        std::string sourceKey;
        std::vector<std::string> keys;
        std::string locale, imageId;

        void Describe(Fields& f) { f("sourceKey", sourceKey)("keys", keys)("locale", locale)("imageId", imageId); }
    };
};

}  // namespace game::devtools
