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
    /// The translations of the texts that are just these words, and the words.
    std::vector<std::string> Exactly(const std::string& words) const;

private:
    std::vector<std::pair<std::string, std::string>> texts_;
};

}  // namespace test
