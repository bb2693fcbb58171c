#pragma once
#include "social/lists/social_column.h"
#include "ui/facades/facade_component.h"
#include "ui/facades/identifiers.h"
#include "ui/lists/list_view.h"

namespace social {

struct CreateTabDto {
    std::optional<int> BlinkUser = {};  // a friend whose row is pointed out
    bool ForceRebuild = false;          // also while another build is running
    /// Called once: true when the column stands, false when the build failed or the request was dropped.
    engine::Callback<void(bool)> CreateFriendTabEnded = {};
};

/// Builds a column of sections from the server (template `Social_Column`). A subclass loads the sections.
class CreateTabComponent : public ui::FacadeComponent<CreateTabDto> {
public:
    static const engine::TypeOf<CreateTabComponent> type;
    /// A build that has run for so long gives way to the next request.
    static constexpr double kRetrySeconds = 5;

    /// The scene's, also on a page that is hidden; or null.
    static CreateTabComponent* Find(ui::Identifiers::CreateTab identifier);
    virtual ui::Identifiers::CreateTab Identifier() const = 0;

    /// False while there is no point in asking the server; the first build then waits for a request.
    virtual bool CanLoad() const { return true; }
    /// Executes the request, and gives what its callback would get.
    engine::Task<bool> Build(CreateTabDto request = {});
    bool IsBuilding() const { return startedAt_.has_value(); }
    void HideError() { errorMessage->SetActive(false); }

    engine::Ref<SocialColumn> column;
    engine::Ref<ui::ListView> list;
    engine::Event<bool> CreateFriendTabEnded;  // after every build, whoever started it

    void OnStart() override;  // the first build, unless one was asked for before

protected:
    void Operation() override;
    /// Sends all its requests at once. Nothing when one has failed. A build that is replaced is cancelled.
    virtual engine::Task<std::optional<SocialSections>> LoadSections() = 0;
    virtual void OnBuilt(const CreateTabDto&) {}

private:
    engine::Task<> RunBuild(CreateTabDto request);
    void EndBuild(bool succeeded);

    engine::Ref<engine::Node> errorMessage;  // over the rows of the last build
    engine::Lifetime build_{this};
    std::optional<double> startedAt_;  // of the running build
    bool wasAsked_ = false;
    std::vector<engine::Callback<void(bool)>> waiting_;
};

/// Pull to refresh: dragging a column down from its top turns an icon, and at last builds the column again.
class RefreshTabByScrollComponent final : public engine::Component {
public:
    static const engine::TypeOf<RefreshTabByScrollComponent> type;

    void OnFrame(double) override;

private:
    void Pull(double pointerHeight);
    void Release();
    engine::Task<> Refresh();

    engine::Ref<CreateTabComponent> createTab;
    engine::Ref<engine::Image> icon;
    double ratio = 5;           // the view's height over the unit of a pull
    double refreshRatio = 1.2;  // the units that start a refresh

    std::optional<double> startDrag_;
    bool refreshing_ = false;
};

}  // namespace social
