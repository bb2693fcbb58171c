#pragma once
#include <map>
#include <string>

namespace test {

/// The Persian words of the tours' scripts in another language of the game.
class Translation {
public:
    explicit Translation(const std::string& locale);
    /// What the screen says in place of these words; the words themselves when they are no text of the game's own.
    std::string Of(const std::string& words) const;

private:
    std::map<std::string, std::string> texts_;
};

}  // namespace test
