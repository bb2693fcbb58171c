#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

typedef struct _GRegex GRegex;

namespace ui {

/// A regular expression over UTF-8 text, in Perl's syntax; `\w`, `\d` and `\s` know all scripts. Unlike std::regex it
/// can look behind, and a long text doesn't overflow the stack. A text that isn't valid UTF-8 never matches.
class Pattern {
public:
    struct Match {
        std::vector<std::string> groups;  // 0 is the whole match; a group that took no part is empty
        std::size_t begin = 0;            // in bytes
        std::size_t end = 0;
        const std::string& operator[](std::size_t group) const { return groups.at(group); }
    };

    /// Throws std::invalid_argument for an expression that doesn't compile.
    explicit Pattern(const std::string& expression);

    std::optional<Match> Find(const std::string& text) const;
    std::vector<Match> FindAll(const std::string& text) const;
    std::string Replace(const std::string& text, const std::function<std::string(const Match&)>& replacement) const;

private:
    std::shared_ptr<GRegex> regex_;
};

}  // namespace ui
