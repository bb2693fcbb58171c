/*
 * Wraps a GLib regular expression, compiled once in the constructor and shared by copies of the
 * pattern. FindAll does the matching and copies the groups out as strings; Find takes its first
 * result, and Replace builds a new text around its results. Offsets are in bytes throughout, so
 * they fit std::string directly.
 */
#include "ui/util/pattern.h"

#include <glib.h>

namespace ui {

Pattern::Pattern(const std::string& expression) {
    GRegex* regex = g_regex_new(expression.c_str(), GRegexCompileFlags(0), GRegexMatchFlags(0), nullptr);
    if (!regex) throw std::invalid_argument("'" + expression + "' is not a regular expression");
    regex_.reset(regex, g_regex_unref);
}

std::optional<Pattern::Match> Pattern::Find(const std::string& text) const {
    std::vector<Match> matches = FindAll(text);
    if (matches.empty()) return std::nullopt;
    return std::move(matches.front());
}

std::vector<Pattern::Match> Pattern::FindAll(const std::string& text) const {
    std::vector<Match> matches;
    // GLib expects valid UTF-8. This check also refuses a zero byte, at which c_str() would end
    // early. Replace then returns the text unchanged.
    if (!g_utf8_validate_len(text.data(), text.size(), nullptr)) return matches;
    GMatchInfo* info = nullptr;
    // GLib fills `info` even when nothing matches, so it is freed on both paths.
    g_regex_match(regex_.get(), text.c_str(), GRegexMatchFlags(0), &info);
    for (; g_match_info_matches(info); g_match_info_next(info, nullptr)) {
        Match& match = matches.emplace_back();
        for (int group = 0; group <= g_regex_get_capture_count(regex_.get()); ++group) {
            // A group that took no part has no position: -1 marks it, and it becomes an empty
            // string.
            int begin = -1;
            int end = -1;
            g_match_info_fetch_pos(info, group, &begin, &end);
            match.groups.push_back(begin < 0 ? "" : text.substr(std::size_t(begin), std::size_t(end - begin)));
            if (group > 0) continue;
            match.begin = std::size_t(begin);
            match.end = std::size_t(end);
        }
    }
    g_match_info_free(info);
    return matches;
}

std::string Pattern::Replace(const std::string& text,
                             const std::function<std::string(const Match&)>& replacement) const {
    std::string result;
    std::size_t copied = 0;
    // Relies on matches that come in order and don't overlap. With `\d+` replaced by "#", "a1b22"
    // gives "a#b#", and `copied` goes from 0 to 2 to 5.
    for (const Match& match : FindAll(text)) {
        result.append(text, copied, match.begin - copied);
        result += replacement(match);
        copied = match.end;
    }
    return result.append(text, copied);
}

}  // namespace ui
