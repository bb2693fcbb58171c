/*
 * Tells apart what a finger does on a message row: holding it, pulling it left to reply, or
 * dragging to select. A drag that isn't meant for the row is handed to the ScrollView above, so
 * the list still scrolls. ChatMessageSwipeToReply does the arithmetic of the pull without touching
 * a node, and its gesture feeds it distances and moves the row and the hint. Each gesture begins
 * from a clean state, and disabling a row stops a hold or pull halfway.
 */
#include "chat/views/chat_message_gestures.h"

#include "engine/view/scroll_view.h"

namespace chat {

using namespace engine;

namespace {

void HandDragToList(Touch& touch, const Node& row) {
    if (auto* list = row.FindAbove<ScrollView>()) Pointer::HandOver(touch, list->GetNode());
}

// Both points are taken into the node's own units before subtracting, so that distances fit the
// layout at any scale.
Vec2 WayOf(const Touch& touch, const Node& in) { return touch.In(in) - ScreenToLocal(in, touch.start); }

}  // namespace

const TypeOf<ChatMessagePressGesture> ChatMessagePressGesture::type{"Gloamtide.Features.Chat.ChatMessagePressGesture",
                                                                    {}};
const TypeOf<ChatMessageDragSelectGesture> ChatMessageDragSelectGesture::type{
    "Gloamtide.Features.Chat.ChatMessageDragSelectGesture", {}};
const TypeOf<ChatMessageSwipeToReplyGesture> ChatMessageSwipeToReplyGesture::type{
    "Gloamtide.Features.Chat.ChatMessageSwipeToReplyGesture",
    {Field("moved", &ChatMessageSwipeToReplyGesture::moved), Field("hint", &ChatMessageSwipeToReplyGesture::hint)}};

void ChatMessagePressGesture::OnPress(Touch& touch) {
    // Ends the watch of an earlier press, which could otherwise raise Held for the new one.
    whileHolding_.End();
    holdFired_ = false;
    WatchPress(touch.finger).StopWith(whileHolding_);
}

void ChatMessagePressGesture::OnDisable() {
    whileHolding_.End();
    holdFired_ = false;
}

Task<> ChatMessagePressGesture::WatchPress(int finger) {
    co_await RealSeconds(HoldSeconds);
    Touch* touch = Pointer::Running(finger);
    // The finger may have lifted, begun a drag or wandered off during the wait, and none of these
    // is a hold.
    if (!touch || touch->dragging || (touch->screen - touch->start).Length() > Pointer::dragThreshold) co_return;
    holdFired_ = true;
    Held.Raise(*touch);
}

// Makes odd settings usable: the trigger distance is above zero, the furthest travel is at least
// that distance, so the trigger can be reached, and resistance is a share from 0 to 1.
ChatMessageSwipeToReply::ChatMessageSwipeToReply(Settings settings) : settings_(settings) {
    if (settings_.triggerDistance <= 0) settings_.triggerDistance = 1;
    settings_.maximumTravel = std::max(settings_.maximumTravel, settings_.triggerDistance);
    settings_.resistance = std::clamp(settings_.resistance, 0.0, 1.0);
}

bool ChatMessageSwipeToReply::CanAnswer(const ChatTimelineItemPresentation& item, bool selecting) {
    return !selecting && item.CanReply && item.Kind != ChatTimelineItemKind::ClanEvent && !item.ServerMessageId.empty();
}

void ChatMessageSwipeToReply::Reset() {
    offset_ = 0;
    decided_ = false;
    givenToTheList_ = false;
}

// Decides the direction once, at the first move past the dead zone, and keeps to it until Reset. A
// tie goes to the list. `vertical` has to be an absolute value, as OnDrag passes it.
void ChatMessageSwipeToReply::Move(double leftward, double vertical) {
    if (!decided_) {
        if (std::max(std::abs(leftward), vertical) < settings_.directionDeadzone) return;
        decided_ = true;
        givenToTheList_ = vertical >= std::abs(leftward);
    }
    if (!givenToTheList_) offset_ = Travel(leftward);
}

// Up to the trigger distance the row follows the finger, and beyond it lags. With a trigger of 60
// and a resistance of 0.5, a pull of 100 gives 100 - 40 * 0.5 = 80, if the maximum allows it. A
// pull to the right gives 0.
double ChatMessageSwipeToReply::Travel(double leftward) const {
    const double beyond = std::max(0.0, leftward - settings_.triggerDistance);
    return std::clamp(leftward - beyond * settings_.resistance, 0.0, settings_.maximumTravel);
}

bool ChatMessageSwipeToReply::Release() {
    // Read before Reset, which sets the offset back to 0.
    const bool armed = IsArmed();
    Reset();
    return armed;
}

void ChatMessageSwipeToReplyGesture::Setup(ChatMessageSwipeToReply::Settings settings, double springBackSeconds) {
    swipe_ = ChatMessageSwipeToReply(settings);
    if (springBackSeconds > 0) springSeconds_ = springBackSeconds;
}

void ChatMessageSwipeToReplyGesture::OnDragReady(Touch& touch) {
    // This gesture receives the touch in place of the list, so it passes the call on.
    if (auto* list = GetNode().FindAbove<ScrollView>()) list->OnDragReady(touch);
}

void ChatMessageSwipeToReplyGesture::OnDragBegin(Touch& touch) {
    const Vec2 way = WayOf(touch, GetNode());
    // The pull must be more leftward than vertical: 10 left and 10 down scrolls the list.
    if (-way.x <= std::abs(way.y) || !canAnswer.Alive() || !canAnswer()) return HandDragToList(touch, GetNode());
    spring_.Kill();
    swipe_.Reset();
    pulling_ = true;
}

void ChatMessageSwipeToReplyGesture::OnDrag(Touch& touch) {
    if (!pulling_) return;
    const Vec2 way = WayOf(touch, GetNode());
    swipe_.Move(-way.x, std::abs(way.y));
    if (swipe_.IsGivenToTheList()) return HandDragToList(touch, GetNode());
    moved->rect.position.x = -swipe_.Offset();
    ShowHint();
}

void ChatMessageSwipeToReplyGesture::OnDragEnd(Touch&) {
    // Without a pull there is nothing to spring back or answer.
    if (!std::exchange(pulling_, false)) return;
    const bool armed = swipe_.Release();
    ShowHint();
    spring_ = Tween::Number(*this, moved->rect.position.x, 0, springSeconds_,
                            [this](double x) { moved->rect.position.x = x; });
    spring_.SetEase(Ease::OutCubic).SetRealTime();
    // Raised last, when the row is already on its way back.
    if (armed) Answered.Raise();
}

void ChatMessageSwipeToReplyGesture::OnDisable() {
    pulling_ = false;
    spring_.Kill();
    swipe_.Reset();
    if (!moved || !hint) return;
    moved->rect.position.x = 0;
    ShowHint();
}

void ChatMessageSwipeToReplyGesture::ShowHint() {
    const double progress = swipe_.Progress();
    // At a progress of 0.5 the hint has a scale of 0.75 and an alpha of 0.625. Once armed, it
    // grows by a further 12% and turns opaque, so the player sees that letting go will reply.
    const double scale = (0.5 + 0.5 * progress) * (swipe_.IsArmed() ? 1.12 : 1);
    hint->GetNode().SetActive(progress > 0);
    hint->GetNode().rect.scale = {scale, scale};
    hint->color.a = swipe_.IsArmed() ? 1 : 0.35 + 0.55 * progress;
}

void ChatMessageDragSelectGesture::OnDragBegin(Touch& touch) {
    if (selects)
        Began.Raise(touch);
    else
        HandDragToList(touch, GetNode());
}

}  // namespace chat
