/*
 * Builds a tab's column from sections that a subclass loads, and rebuilds it when the player pulls
 * the list down. A request passes through Operation, which drops it or replaces the running build,
 * then RunBuild, which loads and shows the sections, and EndBuild, which tells those who waited.
 * The state shared between them is the start time of the running build, its lifetime and the list
 * of waiting callbacks. The pull component watches the scroll on each frame and goes through Build
 * like other callers.
 */
#include "social/lists/create_tab_component.h"

#include "engine/kernel/world.h"
#include "engine/motion/tween.h"
#include "foundation/application/look_again.h"
#include "foundation/util/log.h"
#include "social/lists/social_motion.h"

using namespace engine;

namespace social {

const TypeOf<CreateTabComponent> CreateTabComponent::type{
    "Features.Social.CreateTabComponent",
    {Base<ui::ComponentAbstract>(), Field("column", &CreateTabComponent::column),
     Field("list", &CreateTabComponent::list), Field("errorMessage", &CreateTabComponent::errorMessage)}};

CreateTabComponent* CreateTabComponent::Find(ui::Identifiers::CreateTab identifier) {
    for (CreateTabComponent* tab : World::Get().FindAll<CreateTabComponent>(true))
        if (tab->Identifier() == identifier) return tab;
    return nullptr;
}

void CreateTabComponent::OnStart() {
    list->retryClicked.Add(this, [this] { Execute({}); });
    foundation::Listen<foundation::LookAgain>(this, [this] {
        // Only a failed rebuild over existing rows is repeated here; a column that never loaded
        // has the list's retry button.
        if (errorMessage->ActiveSelf() && CanLoad()) Execute({});
    });
    // A Build call may come before OnStart, and then the first build is already under way or done.
    if (!wasAsked_ && CanLoad()) Execute({});
}

Task<bool> CreateTabComponent::Build(CreateTabDto request) {
    const Completion<bool> ended;
    // Takes the place of any callback the caller put in the request. The lambda's copy of the
    // completion shares its result with the one awaited below.
    request.CreateFriendTabEnded = {this, [ended](bool succeeded) { ended.Set(succeeded); }};
    Execute(std::move(request));
    return ended.Result();
}

void CreateTabComponent::Operation() {
    const CreateTabDto request = std::exchange(dto, {});
    const double now = Loop::Get().real.now;
    // A build started at 10 s makes a request at 13 s end with false, while one at 15 s replaces
    // it. When no build is running, startedAt_ is empty and nothing is dropped.
    if (!request.ForceRebuild && startedAt_ && now - *startedAt_ < kRetrySeconds) {
        foundation::LogInfo("user clicked on tab under defined time");
        return request.CreateFriendTabEnded(false);
    }
    if (!request.ForceRebuild && startedAt_) foundation::LogInfo("user clicked on tab after defined time");
    // Those who waited for a replaced build get the result of this one.
    build_.End();
    wasAsked_ = true;
    startedAt_ = now;
    waiting_.push_back(request.CreateFriendTabEnded);
    HideError();
    // Rows of an earlier build stay visible while the new ones load.
    if (column->Sections().empty()) list->SetState(ui::ListState::Loading);
    RunBuild(request).Forget();
}

Task<> CreateTabComponent::RunBuild(CreateTabDto request) {
    auto loading = LoadSections();
    loading.StopWith(build_);
    // Taken before the wait, so that the check after it can tell whether Operation has ended this
    // build meanwhile.
    const LifeMark thisBuild = build_.Life();
    std::optional<SocialSections> sections;
    try {
        sections = co_await loading;
    } catch (...) {
        // The sections stay empty after an exception, so it takes the same path as a failed load.
        LogException("CreateFriendsTab error");
    }
    // A replaced build must not touch the view or call EndBuild: the newer build owns both, along
    // with the waiting callbacks.
    if (!thisBuild.Alive()) co_return;
    if (sections) {
        list->SetState(ui::ListState::Rows);
        // Read before Show, which fills the column.
        const bool isFirst = column->Sections().empty();
        column->Show(std::move(*sections));
        if (isFirst) column->Reveal();
        OnBuilt(request);
    } else if (column->Sections().empty()) {
        list->SetState(ui::ListState::Failed);
    } else {
        errorMessage->SetActive(true);
    }
    EndBuild(sections.has_value());
}

void CreateTabComponent::EndBuild(bool succeeded) {
    // The state is cleared and the callbacks are moved out before they are called, so one of them
    // may start a new build without disturbing this loop.
    startedAt_.reset();
    for (const auto& ended : std::exchange(waiting_, {}))
        ended(succeeded);
    CreateFriendTabEnded.Raise(succeeded);
}

using PullToRefresh = RefreshTabByScrollComponent;

const TypeOf<RefreshTabByScrollComponent> RefreshTabByScrollComponent::type{
    "Features.Social.RefreshTabByScrollComponent",
    {Optional("createTab", &PullToRefresh::createTab), Field("icon", &PullToRefresh::icon),
     Field("ratio", &PullToRefresh::ratio), Field("refreshRatio", &PullToRefresh::refreshRatio)}};

void RefreshTabByScrollComponent::OnFrame(double) {
    if (!createTab) createTab = GetNode().FindAbove<CreateTabComponent>();
    if (!createTab || refreshing_) return;
    const ScrollView& scroll = *createTab->list->scroll;
    const Touch* touch = Pointer::Running();
    const bool isAtTop = scroll.content->rect.position.y <= 0;
    // Pull runs on each frame of a drag at the top. Once that ends, a set startDrag_ makes Release
    // run a single time.
    if (touch && scroll.Dragging() && isAtTop)
        Pull(touch->In(scroll.GetNode()).y);
    else if (startDrag_)
        Release();
}

void RefreshTabByScrollComponent::Pull(double pointerHeight) {
    if (!startDrag_) startDrag_ = pointerHeight;
    const double dragAmount = createTab->list->scroll->GetNode().rect.Size().y / ratio;
    // With a view 1000 high and the default ratios, one unit is 200 and a full pull is 240. A pull
    // of 120 gives 0.5, which turns the icon by -90 degrees.
    const double progress = std::clamp((*startDrag_ - pointerHeight) / dragAmount / refreshRatio, 0.0, 1.0);
    // The tweens of an earlier Release would otherwise go on changing the same rotation and alpha.
    Tween::Kill(icon->GetNode());
    Tween::Kill(*icon);
    icon->GetNode().rect.rotation = -180 * progress;
    icon->render_alpha = progress;
    if (progress >= 1) Refresh().Forget();
}

void RefreshTabByScrollComponent::Release() {
    constexpr double kReturnSeconds = 0.2;
    startDrag_.reset();
    Tween::Turn(icon->GetNode(), 0, kReturnSeconds).SetEase(Ease::OutBack);
    Tween::FadeRender(*icon, 0, kReturnSeconds);
}

Task<> RefreshTabByScrollComponent::Refresh() {
    ScrollView& scroll = *createTab->list->scroll;
    // Keeps OnFrame from pulling or releasing until the build has ended.
    refreshing_ = true;
    scroll.SetEnabled(false);
    SocialMotion::Spin(icon->GetNode());
    // Not forced, so a build that began less than 5 seconds ago makes this false. The icon and the
    // scroll are still reset below, but the rows are not revealed.
    const bool succeeded = co_await createTab->Build();

    refreshing_ = false;
    scroll.SetEnabled(true);
    createTab->list->ScrollToTop();
    SocialMotion::StopSpinning(icon->GetNode());
    SocialMotion::Bounce(icon->GetNode());
    Release();
    if (succeeded) createTab->column->Reveal();
}

}  // namespace social
