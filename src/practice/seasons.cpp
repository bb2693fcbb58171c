#include "practice/boards/boards.h"
#include "practice/features.h"
#include "practice/seasons/season_pass.h"

namespace practice {

void Seasons(Server& on) {
    SeasonPass(on);
    Boards(on);
}

}  // namespace practice
