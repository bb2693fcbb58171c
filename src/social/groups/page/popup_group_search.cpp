#include "engine/view/text_input.h"
#include "social/groups/group_views.h"
#include "ui/lists/paged_list.h"
#include "ui/popups/popup_message.h"
#include "ui/rtl/input_checks.h"
#include "ui/rtl/rtl_rich_text.h"

using namespace engine;

namespace social::groups {

class GroupSearchSingleRow final : public Component {
public:
    static const TypeOf<GroupSearchSingleRow> type;

    void Setup(const GroupResponse& group) {
        constexpr std::array<std::uint32_t, 3> kColorOfAccessibility{0xFF7C93, 0x4BE3A5, 0xC9BEF5};
        groupId_ = group.Id;
        GetNode().name = "Found_" + std::to_string(group.Id);
        groupName->SetText(group.Name);
        id->SetKey("groups.id", {ShownNumber(group.Id)});
        memberCount->SetText(ShownNumber(group.MembersCount) + " / " + ShownNumber(group.Capacity));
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

class Popup_GroupSearch final : public SocialBasePopup {
public:
    static const TypeOf<Popup_GroupSearch> type;

    void OnStart() override {
        const auto bind = [](FoundRow& row, const GroupResponse& group, int, Lifetime&) { row.Setup(group); };
        results_ = ui::MakePagedList<FoundRow, GroupResponse>(*list, {this, &Popup_GroupSearch::LoadResults},
                                                              {.rowTemplate = "GroupSearchSingleRow", .bind = bind});
        results_->Show({});
        groupNameInputField->submitted.Add(this, [this](std::string) { Search(); });
    }

private:
    // The server searches by name only; an id is just checked.
    void Search() {
        const std::string& id = groupIdInputField->Text();
        errorMessageForInvalidGroupId->SetText("");
        if (!id.empty() && !ui::InputFieldChecker::IsGroupIdValid(id))
            return ShowInputError(*errorMessageForInvalidGroupId, GroupStaticTexts::Get("search.bad_id"));
        list->SetEmptyTitle("groups.search.none");
        results_->Reload();
    }

    Task<ui::PageResult<GroupResponse>> LoadResults(std::string) {
        auto request = GroupServerManager::Get().SearchByName(groupNameInputField->Text());
        auto response = co_await request;
        if (!response) co_return std::nullopt;
        co_return ui::ListPage<GroupResponse>{std::move(response->Results)};
    }

    void ShowToolTip() {
        const std::string help = GroupStaticTexts::Get("SearchInfoContent");
        auto& message = ui::Popup_Message::Show(
            {.Content = help, .ConfirmButtonTitle = GroupStaticTexts::Get("Confirm"), .ConfirmButtonAction = [] {}});
        for (Label* label : message.GetNode().FindAll<Label>())
            if (label->Text() == help) ui::RtlRichTextLabel::SetRichText(*label, help);
    }

    Ref<TextInput> groupNameInputField, groupIdInputField;
    Ref<Label> errorMessageForInvalidGroupId;
    Ref<ui::ListView> list;
    Own<ui::PagedList<FoundRow, GroupResponse>> results_;
};

const TypeOf<Popup_GroupSearch> Popup_GroupSearch::type{
    "Features.Groups.Popup_GroupSearch",
    {Base<SocialBasePopup>(), Field("groupNameInputField", &Popup_GroupSearch::groupNameInputField),
     Field("groupIdInputField", &Popup_GroupSearch::groupIdInputField),
     Field("errorMessageForInvalidGroupId", &Popup_GroupSearch::errorMessageForInvalidGroupId),
     Field("list", &Popup_GroupSearch::list), Operation("Search", &Popup_GroupSearch::Search),
     Operation("ShowToolTip", &Popup_GroupSearch::ShowToolTip)}};

void OpenGroupSearch() { foundation::Popups().OpenPopup<Popup_GroupSearch>(); }

}  // namespace social::groups
