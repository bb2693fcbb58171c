#pragma once

namespace test {

/// One line for each text on the screen that a player can't read whole: cut by its box or by a mask, over the screen's
/// edge, or a key or placeholder in place of words. Texts may leave the window of a scroll view or a text field. Mark
/// those that are meant to be cut with engine::Excerpt.
std::vector<std::string> TextFaults();

}  // namespace test
