#pragma once
#include <string>
#include <vector>

#include "engine/kernel/record.h"

namespace lobby {

/// The tips of the waiting page, listed in configuration/waiting_tips.json. On a new device the beginners' tips come
/// once each and in order, across restarts. After that, tips are random.
struct TipBarConfig {
    std::vector<std::string> tipsThatShouldBeShownSequentiallyAtFirstInOrder, tipsThatAreOkToBeShownRandomly;
    FIELDS((tipsThatShouldBeShownSequentiallyAtFirstInOrder, "first"), (tipsThatAreOkToBeShownRandomly, "random"))
    static TipBarConfig OfTheBuild();
    std::string GetATipAndCacheTheFactThatItsShown() const;
};

/// How long somebody has waited: "12 ثانیه", and above a minute "1 دقیقه و 1 ثانیه".
std::string WaitingTimeText(int seconds);

}  // namespace lobby
