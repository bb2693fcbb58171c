/*
 * Registers four components under the names that templates use, and holds their longer methods: a
 * restartable timer, a player for the node's Animation, and two components that turn a name into
 * scene events. Operations without an argument stand in the type tables. Those with one come as
 * text through RunWith, which compares the operation's name and answers false for one it doesn't
 * handle.
 */
#include "foundation/scene/scene_components.h"

namespace foundation {

using engine::Field;
using engine::Operation;

const engine::TypeOf<DelayHandler> DelayHandler::type{
    "Zolvane.Utility.Vorn.DelayHandler",
    {Field("id", &DelayHandler::id), Field("duration", &DelayHandler::duration),
     Field("autoStart", &DelayHandler::autoStart), Field("timeoutEvent", &DelayHandler::timeoutEvent),
     Operation<DelayHandler>("StartTimer", &DelayHandler::StartTimer),
     Operation("StopTimer", &DelayHandler::StopTimer)}};

void DelayHandler::OnStart() {
    if (autoStart) StartTimer();
}

void DelayHandler::StartTimer(float seconds) {
    // Ends a running wait first, so at most one is pending: a timer of 5 seconds started again
    // after 2 raises its event 7 seconds after the first start.
    StopTimer();
    // Bound to timer_, the wait can be ended by StopTimer, and so also by OnDisable.
    RaiseAfter(seconds).StopWith(timer_);
}

bool DelayHandler::RunWith(std::string_view operation, const std::string& seconds) {
    if (operation != "StartTimer") return false;
    StartTimer(float(engine::Json::Parse(seconds).Number()));
    return true;
}

engine::Task<> DelayHandler::RaiseAfter(float seconds) {
    co_await engine::Seconds(seconds);
    timeoutEvent.Raise(GetNode());
}

const engine::TypeOf<VornAnimationPlayer> VornAnimationPlayer::type{
    "Zolvane.Utility.Vorn.VornAnimationPlayer",
    {Operation<VornAnimationPlayer>("Play", &VornAnimationPlayer::Play),
     Operation("Stop", &VornAnimationPlayer::Stop)}};

engine::Animation& VornAnimationPlayer::AnimationComp() {
    auto* animation = GetNode().Find<engine::Animation>();
    // Callers use the result unchecked, so a missing Animation ends here, with the node's path in
    // the message.
    if (!animation) throw std::runtime_error("node '" + GetNode().Path() + "' has no Animation");
    return *animation;
}

void VornAnimationPlayer::Play(std::shared_ptr<const engine::Clip> clip, std::string animationName) {
    // Reads the clip's name before the next line moves the clip away. Without a given name the
    // clip must not be null.
    if (animationName.empty()) animationName = clip->name;
    AnimationComp().clips.Set(animationName, std::move(clip));
    Play(animationName);
}

void VornAnimationPlayer::RemoveClip(const std::string& animationName) {
    auto& animation = AnimationComp();
    // Stops the clip while it is still in the list, so that the Animation isn't left playing one
    // that is erased.
    if (animation.Current() == animationName) animation.Stop();
    std::erase_if(animation.clips.clips, [&](auto& clip) { return clip.first == animationName; });
}

bool VornAnimationPlayer::RunWith(std::string_view operation, const std::string& animationName) {
    if (operation == "Play")
        Play(animationName);
    else if (operation == "RemoveClip")
        RemoveClip(animationName);
    else
        return false;
    return true;
}

const engine::TypeOf<VornAnimatorEventHandler> VornAnimatorEventHandler::type{
    "Zolvane.Utility.Vorn.VornAnimatorEventHandler",
    {Field("animationEvents", &VornAnimatorEventHandler::animationEvents)}};

void VornAnimatorEventHandler::OnCreate() {
    // A node without an Animation is accepted: events can still arrive through RunWith.
    if (auto* animation = GetNode().Find<engine::Animation>())
        animation->event.Add(this, &VornAnimatorEventHandler::OnAnimationEvent);
}

bool VornAnimatorEventHandler::RunWith(std::string_view operation, const std::string& eventName) {
    if (operation != "OnAnimationEvent") return false;
    OnAnimationEvent(eventName);
    return true;
}

const engine::TypeOf<VornEventDelegator> VornEventDelegator::type{
    "Zolvane.Utility.Vorn.VornEventDelegator",
    {Field("delegations", &VornEventDelegator::delegations),
     Operation("DelegateAll", &VornEventDelegator::DelegateAll)}};

bool VornEventDelegator::RunWith(std::string_view operation, const std::string& id) {
    if (operation != "Delegate") return false;
    Delegate(id);
    return true;
}

}  // namespace foundation
