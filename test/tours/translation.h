#pragma once
#include <string>
#include <vector>

namespace test {

/// The Persian words of the tours' scripts in another language of the game.
class Translation {
public:
    explicit Translation(const std::string& locale);
    /// What the screen may say in place of these words; the words themselves when they are no text of the game's own.
    std::vector<std::string> Of(const std::string& words) const;

private:
    std::vector<std::pair<std::string, std::string>> texts_;
};

}  // namespace test
