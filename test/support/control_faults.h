#pragma once

namespace test {

/// One line for each button, toggle or field that a player sees but can't tap in its middle: it is off the screen, half
/// under something, or under its neighbour in a row or column. What a popup covers is fine, and so is the hidden part
/// of a scroll view. Mark what is meant to lie over others with engine::Overlay.
std::vector<std::string> ControlFaults();

}  // namespace test
