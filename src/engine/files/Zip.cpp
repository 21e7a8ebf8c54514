#include "engine/files/Zip.h"

#include <zip.h>
#include <zlib.h>

#include <algorithm>
#include <unordered_map>

#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace game {

struct Zip::Archive {
    std::string bytes;
    zip_t* zip = nullptr;
    std::unordered_map<std::string, zip_uint64_t> places;

    ~Archive() {
        if (zip) zip_discard(zip);
    }
};

// Whoever unpacks below a folder must not write beside it.
static bool LeadsOut(const std::string& name) {
    if (name.starts_with('/') || name.find('\\') != name.npos || name.find(':') != name.npos) return true;
    auto parts = Split(name, '/');
    return std::find(parts.begin(), parts.end(), "..") != parts.end();
}

Zip::Zip(std::string archive, int64_t mostBytes) : m_archive(new Archive) {
    m_archive->bytes = std::move(archive);
    m_problem = Open(mostBytes);
    if (m_problem.empty()) return;
    m_archive.reset();
    m_names.clear();
}

std::string Zip::Open(int64_t mostBytes) {
    if (m_archive->bytes.empty()) return "the zip archive cannot be read: there is nothing in it";
    zip_error_t error{};
    auto* source = zip_source_buffer_create(m_archive->bytes.data(), m_archive->bytes.size(), 0, &error);
    auto* zip = m_archive->zip = source ? zip_open_from_source(source, ZIP_RDONLY, &error) : nullptr;
    if (!zip) {
        zip_source_free(source);
        std::string reason = zip_error_strerror(&error);
        zip_error_fini(&error);
        return "the zip archive cannot be read: " + reason;
    }
    uint64_t left = static_cast<uint64_t>(mostBytes);
    for (zip_uint64_t i = 0, count = static_cast<zip_uint64_t>(zip_get_num_entries(zip, 0)); i < count; ++i) {
        zip_stat_t entry;
        if (zip_stat_index(zip, i, 0, &entry) != 0 || !(entry.valid & ZIP_STAT_NAME) || !(entry.valid & ZIP_STAT_SIZE))
            return "the zip archive has a broken entry";
        std::string name = entry.name;
        if (LeadsOut(name)) return "the zip archive names a file outside of its folder: " + name;
        if (entry.size > left)
            return "the zip archive would unpack to more than " + std::to_string(mostBytes) + " bytes";
        left -= entry.size;
        if (!name.ends_with('/') && m_archive->places.emplace(name, i).second) m_names.push_back(name);
    }
    return "";
}

Zip::~Zip() = default;
Zip::Zip(Zip&&) noexcept = default;

std::optional<std::string> Zip::Read(std::string_view wanted) {
    std::string name(wanted);
    auto refuse = [&](const std::string& why) {
        m_problem = name + ": " + why;
        return std::nullopt;
    };
    if (!m_archive) return std::nullopt;
    auto place = m_archive->places.find(name);
    if (place == m_archive->places.end()) return refuse("there is no such file in the zip archive");
    zip_stat_t entry;
    zip_stat_index(m_archive->zip, place->second, 0, &entry);
    std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(zip_fopen_index(m_archive->zip, place->second, 0),
                                                           &zip_fclose);
    if (!file) return refuse(zip_strerror(m_archive->zip));
    std::string bytes;
    char part[32768];
    zip_int64_t count;
    while ((count = zip_fread(file.get(), part, sizeof part)) > 0) {
        bytes.append(part, static_cast<std::size_t>(count));
        if (bytes.size() > entry.size) break;
    }
    if (count < 0) return refuse(zip_file_strerror(file.get()));
    if (bytes.size() != entry.size) return refuse("it has not the length that the zip archive tells");
    return bytes;
}

std::optional<std::vector<Zip::File>> Zip::ReadAll() {
    if (!m_archive) return std::nullopt;
    std::vector<File> files;
    for (auto& name : m_names) {
        auto bytes = Read(name);
        if (!bytes) return std::nullopt;
        files.push_back({name, std::move(*bytes)});
    }
    return files;
}

std::string Zip::Pack(const std::vector<File>& files) {
    auto need = [](bool done) {
        if (!done) throw Error("a zip archive could not be written");
    };
    zip_error_t error{};
    auto* target = zip_source_buffer_create(nullptr, 0, 0, &error);
    need(target);
    zip_source_keep(target);  // Closing the archive releases the other hold.
    std::unique_ptr<zip_source_t, void (*)(zip_source_t*)> hold(target, &zip_source_free);
    auto* zip = zip_open_from_source(target, ZIP_TRUNCATE, &error);
    need(zip);
    for (auto& file : files) {
        auto* source = zip_source_buffer(zip, file.bytes.data(), file.bytes.size(), 0);
        auto place = zip_file_add(zip, file.name.c_str(), source, ZIP_FL_ENC_UTF_8);
        if (place < 0) {
            zip_source_free(source);
            zip_discard(zip);
            throw ArgumentError("the name stands twice in a zip archive or is none: \"" + file.name + "\"");
        }
        constexpr zip_uint16_t FIRST_DAY = 1 << 5 | 1;  // The first day of 1980.
        zip_file_set_dostime(zip, static_cast<zip_uint64_t>(place), 0, FIRST_DAY, 0);
    }
    need(zip_close(zip) == 0);
    need(zip_source_open(target) == 0);
    std::string bytes;
    char part[32768];
    zip_int64_t count;
    while ((count = zip_source_read(target, part, sizeof part)) > 0)
        bytes.append(part, static_cast<std::size_t>(count));
    zip_source_close(target);
    need(count == 0);
    return bytes;
}

// --- gzip

constexpr int GZIP_HEADER = 15 + 16;  // The largest window, plus a flag for a file's header.

std::string Gzip::Pack(std::string_view bytes) {
    z_stream z{};
    if (deflateInit2(&z, Z_DEFAULT_COMPRESSION, Z_DEFLATED, GZIP_HEADER, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        throw Error("gzip has no memory");
    std::string packed(deflateBound(&z, bytes.size()), '\0');
    z.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    z.avail_in = static_cast<uInt>(bytes.size());
    z.next_out = reinterpret_cast<Bytef*>(packed.data());
    z.avail_out = static_cast<uInt>(packed.size());
    deflate(&z, Z_FINISH);
    packed.resize(z.total_out);
    deflateEnd(&z);
    return packed;
}

std::optional<std::string> Gzip::Unpack(std::string_view packed, int64_t mostBytes) {
    z_stream z{};
    if (inflateInit2(&z, GZIP_HEADER) != Z_OK) throw Error("gzip has no memory");
    std::unique_ptr<z_stream, int (*)(z_stream*)> end(&z, &inflateEnd);
    z.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
    z.avail_in = static_cast<uInt>(packed.size());
    std::string bytes;
    char part[32768];
    for (;;) {
        z.next_out = reinterpret_cast<Bytef*>(part);
        z.avail_out = sizeof part;
        int state = inflate(&z, Z_NO_FLUSH);
        if (state != Z_OK && state != Z_STREAM_END) return std::nullopt;
        bytes.append(part, sizeof part - z.avail_out);
        if (bytes.size() > static_cast<std::size_t>(mostBytes)) return std::nullopt;
        if (state != Z_STREAM_END) continue;
        // Several packed pieces in a row are one text. Anything else behind the end is padding.
        bool another = z.avail_in >= 2 && z.next_in[0] == 0x1f && z.next_in[1] == 0x8b;
        if (!another || inflateReset(&z) != Z_OK) return bytes;
    }
}

}  // namespace game
