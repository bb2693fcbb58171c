#pragma once
#include <string>
#include <vector>

#include "engine/kernel/object.h"

namespace test {

/// Keeps the game in another language, though it starts in Persian, and finds the words of the tours' scripts in it.
class Translation : public engine::Object {
public:
    explicit Translation(const std::string& locale);
    /// What the screen may say in place of these words, the likeliest first. The words are among it: a server's texts
    /// stay Persian.
    std::vector<std::string> Of(const std::string& words) const;

private:
    /// The translation of a text that is just these words, or the words.
    std::string Exactly(const std::string& words) const;
    std::vector<std::pair<std::string, std::string>> texts_;
};

}  // namespace test
