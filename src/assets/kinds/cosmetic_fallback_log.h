#pragma once

namespace assets {

/// Logs which cosmetics show other art than their own, and why: each reason once, until the cosmetic has loaded.
class CosmeticFallbackLog {
public:
    static constexpr const char* NoArtOrLink = "No bundled art or catalog URL for this item.";

    void Report(const std::string& key, const std::string& label, const std::string& reason, const std::string& url);
    void Clear(const std::string& key) { lastFailure_.erase(key); }

private:
    std::map<std::string, std::string> lastFailure_;
};

}  // namespace assets
