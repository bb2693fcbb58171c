#pragma once
#include <string>

namespace foundation {

/// The clips of the narrator's lines are named "narrator/DoctorWakeup" in the configuration. Gives the clip to play: in
/// the player's language, or only the line's opening when the player has switched the voice off. Other clips stay as
/// they are.
std::string NarratedClip(const std::string& clip);
/// Always only the opening.
std::string OpeningClip(const std::string& clip);
inline bool IsNarrated(const std::string& clip) { return clip.starts_with("narrator/"); }

}  // namespace foundation
