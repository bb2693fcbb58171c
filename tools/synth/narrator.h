#pragma once
#include "synth.h"

namespace synth {

/// One of the narrator's lines, as narrator.txt lists them.
struct Line {
    std::string name, opening;
    std::string persian, sounds, english;
};
std::vector<Line> Lines();

/// The opening effect, and the voice that takes over from it.
Mix Narrate(const Line& line, const std::string& language);

}  // namespace synth
