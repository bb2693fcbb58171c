#include "practice/features.h"
#include "practice/match_items.h"

namespace practice {

void Matchside(Server& on) { MatchItems(on); }

}  // namespace practice
