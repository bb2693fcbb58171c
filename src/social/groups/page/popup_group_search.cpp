/*
 * Searches for groups by name and shows what was found a batch at a time. Submitting the name, the
 * search button and a retry all lead to the form's Execute, which checks the optional id, ends the
 * search before and starts a new one. The answer, narrowed down if an id was given, goes to
 * GroupSearchBtn, which keeps the full results and shows a growing part of them. A tap on a row
 * opens that group's profile.
 */
#include "engine/device/texts.h"
#include "engine/kernel/template.h"
#include "engine/view/text_input.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/log.h"
#include "social/groups/group_views.h"
#include "ui/lists/list_view.h"
#include "ui/lists/pooled_list.h"
#include "ui/popups/popup_message.h"
#include "ui/rtl/input_checks.h"
#include "ui/toasts/failure_text.h"

using namespace engine;

namespace social::groups {

// One found group. Rows are pooled, so Setup has to set everything that depends on the group,
// including the id that a tap uses.
class GroupSearchSingleRow final : public Component {
public:
    static const TypeOf<GroupSearchSingleRow> type;

    void Setup(const SearchGroupDto& group) {
        // Indexed by the value of Accessibility without a bounds check, so the order must follow
        // the enum and a new kind needs a colour here.
        constexpr std::array<std::uint32_t, 3> kColorOfAccessibility{0xFF7C93, 0x4BE3A5, 0xC9BEF5};
        groupId_ = group.Id;
        GetNode().name = "Found_" + std::to_string(group.Id);
        groupName->SetText(group.Name);
        id->SetKey("groups.id", {GroupIdText(group.Id)});
        // Members and capacity, as in "12 / 50".
        memberCount->SetText(ui::NumberText(group.MembersCount) + " / " + ui::NumberText(group.Capacity));
        groupTypeText->SetKey("groups.type." + EnumName(group.Accessibility()));
        groupTypeText->color = Color::Hex(kColorOfAccessibility[std::size_t(group.Accessibility())]);
        groupAvatar->sprite = GroupPicture(assets::AssetKind::GroupAvatar, group.Image);
    }

private:
    void Execute() { ShowGroupProfile(groupId_); }

    Ref<Label> groupName, id, memberCount, groupTypeText;
    Ref<Image> groupAvatar;
    int groupId_ = 0;
};

using FoundRow = GroupSearchSingleRow;

const TypeOf<FoundRow> FoundRow::type{
    "Features.Groups.GroupSearchSingleRow",
    {Field("groupName", &FoundRow::groupName), Field("id", &FoundRow::id), Field("memberCount", &FoundRow::memberCount),
     Field("groupTypeText", &FoundRow::groupTypeText), Field("groupAvatar", &FoundRow::groupAvatar),
     Operation("Execute", &FoundRow::Execute)}};

/// The groups that were found, a batch at a time.
class GroupSearchBtn final : public Component {
public:
    static const TypeOf<GroupSearchBtn> type;

    void OnStart() override {
        const auto bind = [](FoundRow& row, const SearchGroupDto& group, int, Lifetime&) { row.Setup(group); };
        rows_ = ui::MakePooledList<FoundRow, SearchGroupDto>(List().Content(),
                                                             {.rowTemplate = "GroupSearchSingleRow", .bind = bind});
        List().footer->SetActive(false);
        viewMore_ = &Templates::Build("ViewMoreBtn", List().Content());
        // As the list's footer, the button is kept apart from the pooled rows.
        rows_->SetFooter(*viewMore_);
        // Needs the rows and the button, so it comes last. The empty results put the list into its
        // Empty state and hide the button until a search finds more than one batch.
        Execute({});
    }

    ui::ListView& List() const { return *GetNode().Find<ui::ListView>(); }
    bool HasResults() const { return !results_.empty(); }

    void Execute(std::vector<SearchGroupDto> results) {
        results_ = std::move(results);
        // Clears the old rows, because ViewMore adds its batch to the number of rows already
        // shown. Otherwise new results would start at the old length.
        rows_->Show({});
        List().SetState(results_.empty() ? ui::ListState::Empty : ui::ListState::Rows);
        List().ScrollToTop();
        ViewMore();
    }

private:
    void ViewMore() {
        // With 23 results and a batch of 10, the calls show 10, 20 and then 23 rows, and at 23 the
        // button disappears. ssize is signed, so both arguments of min have the same type.
        const auto count = std::min(std::ssize(results_), std::ssize(rows_->Items()) + amountOfDefaultSearchItems);
        // Show is given the whole list from the start, not just the new batch.
        rows_->Show({results_.begin(), results_.begin() + count});
        viewMore_->SetActive(count < std::ssize(results_));
    }

    int amountOfDefaultSearchItems = 10;
    std::vector<SearchGroupDto> results_;
    Ref<Node> viewMore_;
    Own<ui::PooledList<FoundRow, SearchGroupDto>> rows_;
};

const TypeOf<GroupSearchBtn> GroupSearchBtn::type{
    "Features.Groups.GroupSearchBtn",
    {Field("amountOfDefaultSearchItems", &GroupSearchBtn::amountOfDefaultSearchItems),
     Operation("ViewMore", &GroupSearchBtn::ViewMore)}};

/// The search form.
class SearchGroupByNameInputField final : public Component {
public:
    static const TypeOf<SearchGroupByNameInputField> type;

    void OnStart() override {
        // The submitted text is ignored, because the search reads both fields itself.
        groupNameInputField->submitted.Add(this, [this](std::string) { Execute(); });
        list->List().retryClicked.Add(this, &SearchGroupByNameInputField::Execute);
    }

    void Execute() {
        const std::string& id = groupIdInputField->Text();
        errorMessageForInvalidGroupId->SetText("");
        // An empty id is fine and means a search by name alone. One that can't be read stops here,
        // before any request, and leaves the results on screen.
        if (!id.empty() && !ParseGroupId(id))
            return ShowInputError(*errorMessageForInvalidGroupId, GroupStaticTexts::Get("search.bad_id"));
        // Without this, a slow answer to an earlier search could replace the results of the newer
        // one.
        search_.End();
        Search(search_, ParseGroupId(id)).Forget();
    }

private:
    /// Reads "G-1234567", or the number alone, as the game shows it.
    static std::optional<int> ParseGroupId(const std::string& id) {
        // Skips the two characters "G-", so "G-1234567" gives 1234567.
        if (ui::InputFieldChecker::IsGroupIdValid(id)) return std::atoi(id.c_str() + 2);
        if (IsDigits(id) && ui::InputFieldChecker::IsInputFieldOnlyNumber(id)) return std::atoi(id.c_str());
        return std::nullopt;
    }

    /// The server searches by name only. If the wanted group is among the results, it is shown alone.
    Task<> Search(Lifetime&, std::optional<int> wantedId) {
        // Earlier results stay visible during the search and after a failure, which is then only a
        // toast. Without them the list itself shows the loading and the failed state.
        const bool hadResults = list->HasResults();
        const ui::Loading loading(Texts::Get("busy.searching"));
        if (!hadResults) list->List().SetState(ui::ListState::Loading);
        auto response = co_await GroupServerManager::Get().SearchByName(groupNameInputField->Text());
        if (!response) {
            foundation::LogWarning("Failed to search");
            if (hadResults) co_return ui::ToastFailure(response);
            co_return list->List().SetState(ui::ListState::Failed);
        }
        auto& results = response->Results;
        // Without a wanted id this is end() and the results stay as they are. With an id that
        // isn't among them they are cleared, so the player sees no groups that weren't asked for.
        const auto wanted = wantedId ? std::ranges::find(results, *wantedId, &SearchGroupDto::Id) : results.end();
        if (wanted != results.end())
            results = {SearchGroupDto(*wanted)};
        else if (wantedId)
            results.clear();
        if (results.empty()) foundation::PlaySound(foundation::SoundType::HardError);
        // Set only after a search has been answered, so the list doesn't claim that nothing was
        // found before the player has searched.
        list->List().SetEmptyTitle("groups.search.none");
        list->Execute(std::move(results));
    }

    Ref<TextInput> groupNameInputField, groupIdInputField;
    Ref<Label> errorMessageForInvalidGroupId;
    Ref<GroupSearchBtn> list;
    Lifetime search_{this};
};

using SearchForm = SearchGroupByNameInputField;

const TypeOf<SearchForm> SearchForm::type{
    "Features.Groups.SearchGroupByNameInputField",
    {Field("groupNameInputField", &SearchForm::groupNameInputField),
     Field("groupIdInputField", &SearchForm::groupIdInputField),
     Field("errorMessageForInvalidGroupId", &SearchForm::errorMessageForInvalidGroupId),
     Field("list", &SearchForm::list)}};

// The button has to lie below the form in the node tree, since the form is found by walking up
// from it.
void GroupBtn_SearchService(Node& button) { button.FindAbove<SearchForm>()->Execute(); }

/// Explains the search and the kinds of groups.
class GroupSearchToolTip final : public Component {
public:
    static const TypeOf<GroupSearchToolTip> type;

private:
    void Execute() {
        ui::Popup_Message::Show({.Content = GroupStaticTexts::Get("SearchInfoContent"),
                                 .ConfirmButtonTitle = GroupStaticTexts::Get("Confirm"),
                                 .ConfirmButtonAction = [] {}})
            .ShowPoints({"unlock", "lock", "letter"});
    }
};

const TypeOf<GroupSearchToolTip> GroupSearchToolTip::type{"Features.Groups.GroupSearchToolTip",
                                                          {Operation("Execute", &GroupSearchToolTip::Execute)}};

// Adds no behaviour to SocialBasePopup. It is a type of its own so that OpenGroupSearch can name
// it, while the form and the list do the work as components.
class Popup_GroupSearch final : public SocialBasePopup {
public:
    static const TypeOf<Popup_GroupSearch> type;
};

const TypeOf<Popup_GroupSearch> Popup_GroupSearch::type{"Features.Groups.Popup_GroupSearch", {Base<SocialBasePopup>()}};

void OpenGroupSearch() { foundation::Popups().OpenPopup<Popup_GroupSearch>(); }

}  // namespace social::groups
