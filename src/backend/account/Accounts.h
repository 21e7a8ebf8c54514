// The maker's web accounts, and the secrets that the account server hands out.
#pragma once
#include "backend/core/Feature.h"

namespace game::backend {

struct Account {
    static constexpr const char* NETWORK = "ProviderCorvaneAccount";  // Its name among the sign-in networks.

    std::string id, email;
    bool isMarketingDisabled = false, isMarketingAllowed = false, isUaTargetingAllowed = false;
    int64_t summaryRequestedAt = 0, erasureRequestedAt = 0;  // 0 means that there is no request.

    void Describe(Fields& f);

    int64_t ErasesAt() const { return erasureRequestedAt ? erasureRequestedAt + 30 * DAY : 0; }

    void Save(Call& call) const;

    static std::optional<Account> WithId(Call& call, const std::string& id);
    static std::optional<Account> WithEmail(Call& call, const std::string& email);
    static Account OfAccessToken(Call& call, const std::string& token);  // It refuses an invalid token.
};

// A grant is a secret that entitles its holder to something until it expires. Only its hash is stored.
struct Grants {
    static std::string NewSecret();
    static std::string HashOf(std::string_view secret);
    static void Add(Call& call, const char* kind, const std::string& secret, const Json& data, int64_t life);
    static Json Find(Call& call, const char* kind, const std::string& secret);  // Returns its data, or null.
    static void Remove(Call& call, const std::string& secret);
};

}  // namespace game::backend
