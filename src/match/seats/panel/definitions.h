#pragma once
#include "engine/draw/sprite.h"
#include "engine/kernel/callback.h"

namespace match {

enum class ActionButtonAvailability { TurnOnly, AlwaysActive };

/// A group of buttons on the bottom action panel, behind one header.
struct BottomActionSegmentDefinition {
    std::string Id, Label;
    engine::Sprite Icon;
    bool IsExpandable = true;  // otherwise its header acts as its first button
    bool ExpandAutomaticallyWhenEnabled = false;
    std::string ActionTipText;  // shown once, when it can first be used
};

struct BottomActionButtonDefinition {
    std::string Id, Label;
    engine::Sprite Icon;
    ActionButtonAvailability Availability{};
    bool IsSelectable = false;                 // a tap arms it, the next disarms it
    engine::Callback<void()> Callback;         // at each tap that doesn't disarm it
    engine::Callback<void(int)> TargetAction;  // at each tap on a seat while it is armed
};

}  // namespace match
