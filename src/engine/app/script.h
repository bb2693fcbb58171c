#pragma once
#include "engine/app/app.h"

namespace engine {

// Plays the game from a file, as a player would:
//
//     # what a step begins with is a pause in seconds; without one it follows at once
//     0.5 tap Start              a node by name, or by the end of its path, as in Popup_Confirm/Yes
//     tap شروع بازی              or by what is written on it
//     tap 540 1200               a place in layout units, from the upper left corner of the 1080 in the middle
//     drag 540 1500 540 700 0.4  from, to, seconds
//     drag List 0 -800 0.4       from the middle of a node, so far right and down
//     wheel 540 900 -3
//     text سلام                  into the field that has the focus
//     key enter                  or backspace, left, selectall ...
//     back                       the device's back key
//     wait Lobby 20              until such a node is there, for 20 seconds at most (otherwise 10)
//     shot lobby.png
//     quit
//
// A node that is to be tapped or dragged is waited for until a finger can reach it.

class Node;

/// The active nodes of that name or with that end of their path, and the labels that say just that.
std::vector<Node*> FindNodes(const std::string& name);

/// What keeps a tap in the middle of the node from it, or from the control that it is part of: "covered by ...",
/// "switched off". Empty when the tap arrives.
std::string ObstacleTo(const Node& node);

/// Reads a script; throws when the file can't be read.
App::Script ReadScript(const std::string& path);
/// Does all steps; throws with the line that failed.
Task<> PlayScript(App::Script script);

}  // namespace engine
