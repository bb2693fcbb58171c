#pragma once
#include <string>
#include <vector>

#include "engine/kernel/record.h"

namespace lobby {

/// What a waiting player reads; configuration/waiting_tips.json names the texts. On a new device those for beginners
/// come once each and in their order, also when the waits and starts of the game between them are many. After that any
/// tip may come.
struct TipBarConfig {
    std::vector<std::string> tipsThatShouldBeShownSequentiallyAtFirstInOrder, tipsThatAreOkToBeShownRandomly;
    FIELDS((tipsThatShouldBeShownSequentiallyAtFirstInOrder, "first"), (tipsThatAreOkToBeShownRandomly, "random"))
    static TipBarConfig OfTheBuild();
    std::string GetATipAndCacheTheFactThatItsShown() const;
};

/// How long somebody has waited: "12 ثانیه", and above a minute "1 دقیقه و 1 ثانیه".
std::string WaitingTimeText(int seconds);

}  // namespace lobby
