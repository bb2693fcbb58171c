/*
 * Switches the parts of a list's frame to match one ListState and asks for another try after a
 * failure. After construction, state_ changes only in SetState; a retry merely raises
 * retryClicked, and whoever listens has to load again and set the new state.
 */
#include "ui/lists/list_view.h"

#include "foundation/application/look_again.h"
#include "ui/lists/list_appear_animation.h"

using namespace engine;

namespace ui {

const TypeOf<ListView> ListView::type{
    "Features.Lists.ListView",
    {Field("scroll", &ListView::scroll), Field("footer", &ListView::footer), Field("rowsAppear", &ListView::rowsAppear),
     Field("loading", &ListView::loading), Field("empty", &ListView::empty), Field("emptyTitle", &ListView::emptyTitle),
     Field("failed", &ListView::failed), Field("loadingMore", &ListView::loadingMore),
     Field("failedMore", &ListView::failedMore), Operation("Retry", &ListView::Retry)}};

void ListView::OnCreate() {
    if (rowsAppear) scroll->GetNode().FindOrAdd<ListItemsAppearAnimator>();
    foundation::Listen<foundation::LookAgain>(this, [this] {
        // A disabled list skips the message, because OnEnable makes the same check later.
        if (Enabled()) RetryIfFailed();
    });
}

void ListView::RetryIfFailed() {
    if (state_ == ListState::Failed || state_ == ListState::FailedMore) Retry();
}

void ListView::SetState(ListState state) {
    state_ = state;
    loading->SetActive(state == ListState::Loading);
    empty->SetActive(state == ListState::Empty);
    failed->SetActive(state == ListState::Failed);
    loadingMore->SetActive(state == ListState::LoadingMore);
    failedMore->SetActive(state == ListState::FailedMore);
    footer->SetActive(state == ListState::LoadingMore || state == ListState::FailedMore);
    // Rows added since the last call would otherwise stand below the footer.
    footer->MakeLast();
}

void ListView::SetEmptyTitle(const std::string& key) { emptyTitle->SetKey(key); }

void ListView::ScrollToTop() {
    scroll->Stop();
    // 1 is the top and 0 the bottom.
    scroll->SetVertical(1);
}

}  // namespace ui
