#pragma once
#include "chat/presenters/chat_presentations.h"
#include "engine/motion/tween.h"
#include "engine/view/graphics.h"
#include "engine/view/pointer.h"

/// Who owns a touch on a message: a tap, a hold, a pull to the left, the list's scrolling, or a drag that selects.
namespace chat {

/// Tells a tap from a hold.
class ChatMessagePressGesture final : public engine::Component, public engine::PressHandler {
public:
    static const engine::TypeOf<ChatMessagePressGesture> type;
    static constexpr double HoldSeconds = 0.5;
    engine::Event<engine::Touch&> Held;
    /// Whether this press was a hold, whose tap is to be swallowed. True only once.
    bool ConsumeClick() { return std::exchange(holdFired_, false); }

    void OnPress(engine::Touch& touch) override;
    void OnRelease(engine::Touch&) override { whileHolding_.End(); }
    void OnLeave(engine::Touch&) override { whileHolding_.End(); }
    void OnDisable() override;

private:
    engine::Task<> WatchPress(int finger);
    engine::Lifetime whileHolding_{this};
    bool holdFired_ = false;
};

/// How far a bubble follows a finger that pulls it to the left.
class ChatMessageSwipeToReply {
public:
    struct Settings {
        double triggerDistance = 150, maximumTravel = 210;
        double resistance = 0.65;  // the share of the pull beyond the trigger that is swallowed
        double directionDeadzone = 16;
    };
    explicit ChatMessageSwipeToReply(Settings settings);
    static bool CanAnswer(const ChatTimelineItemPresentation& item, bool selecting);

    void Reset();
    void Move(double leftward, double vertical);
    double Travel(double leftward) const;
    /// Whether the pull asks for a reply.
    bool Release();

    double Offset() const { return offset_; }
    bool IsArmed() const { return offset_ >= settings_.triggerDistance; }
    double Progress() const { return std::min(1.0, offset_ / settings_.triggerDistance); }
    bool IsGivenToTheList() const { return givenToTheList_; }

private:
    Settings settings_;
    bool decided_ = false, givenToTheList_ = false;
    double offset_ = 0;
};

/// Keeps the drags that go to the left, and hands all others to the list.
class ChatMessageSwipeToReplyGesture final : public engine::Component, public engine::DragHandler {
public:
    static const engine::TypeOf<ChatMessageSwipeToReplyGesture> type;
    void Setup(ChatMessageSwipeToReply::Settings settings, double springBackSeconds);
    engine::Callback<bool()> canAnswer;
    engine::Event<> Answered;

    void OnDragReady(engine::Touch& touch) override;
    void OnDragBegin(engine::Touch& touch) override;
    void OnDrag(engine::Touch& touch) override;
    void OnDragEnd(engine::Touch& touch) override;
    void OnDisable() override;

private:
    void ShowHint();

    engine::Ref<engine::Node> moved;
    engine::Ref<engine::Graphic> hint;
    ChatMessageSwipeToReply swipe_{{}};
    double springSeconds_ = 0.22;
    engine::Tween spring_;
    bool pulling_ = false;
};

/// Reports the drags on a row in selection mode.
class ChatMessageDragSelectGesture final : public engine::Component, public engine::DragHandler {
public:
    static const engine::TypeOf<ChatMessageDragSelectGesture> type;
    bool selects = true;  // false: the drag scrolls the list
    engine::Event<engine::Touch&> Began;

    void OnDragBegin(engine::Touch& touch) override;
};

}  // namespace chat
