#pragma once
#include "hosted/popups/match_popup.h"
#include "hosted/ports/seat_ports.h"
#include "ui/facades/facade_component.h"

namespace hosted {

/// Beside a button of the game master's panel. It checks the day's allowance, and asks before it acts.
class GodActionComponent : public ui::ComponentAbstract {
    virtual GodAction Action() const = 0;
    void Operation() override;
    void HandleException(const std::exception&) override;
    std::string ServiceName() const override;
};

/// One kind of action. Its variants follow each other in GodAction, from `first` on.
template <class Identifier, GodAction first> class GodActionsOf : public GodActionComponent {
public:
    Identifier identifier{};

private:
    GodAction Action() const override { return GodAction(int(first) + int(identifier)); }
};

namespace Identifiers {
enum class Warning { Public, Private };
enum class Silent { Silent };
enum class Skip { Player };
enum class Kick { Instant, EndOfNight };
enum class VotePermission { VotePermission };
enum class SpeakPermission { SpeakPermission };
}  // namespace Identifiers

struct WarningComponent final : GodActionsOf<Identifiers::Warning, GodAction::PublicWarning> {
    static const engine::TypeOf<WarningComponent> type;
};
struct SilentComponent final : GodActionsOf<Identifiers::Silent, GodAction::MutePlayer> {
    static const engine::TypeOf<SilentComponent> type;
};
struct SkipComponent final : GodActionsOf<Identifiers::Skip, GodAction::SkipSpeakTurn> {
    static const engine::TypeOf<SkipComponent> type;
};
struct KickComponent final : GodActionsOf<Identifiers::Kick, GodAction::InstantKick> {
    static const engine::TypeOf<KickComponent> type;
};
struct VotePermissionComponent final : GodActionsOf<Identifiers::VotePermission, GodAction::VotePermission> {
    static const engine::TypeOf<VotePermissionComponent> type;
};
/// Asks for a speaking turn of the game master's own.
struct SpeakPermissionComponent final : GodActionsOf<Identifiers::SpeakPermission, GodAction::SpeakPermission> {
    static const engine::TypeOf<SpeakPermissionComponent> type;
};

/// Asks the game master whether an action is meant.
class Popup_Approval final : public MatchPopup {
public:
    static const engine::TypeOf<Popup_Approval> type;

    void Setup(GodAction action, int targetId);
    void OnYesPressed();
    void OnNoPressed() { CloseWithAnswer(); }

private:
    /// A public warning is held up in place of the picture.
    void SetupWarningCard();

    engine::Ref<engine::Label> title, text;
    engine::Ref<engine::Image> picture;
    engine::Ref<match::PlayerPortraitView> portrait;
    GodAction action_{};
    int targetId_ = kNobody;
};

/// Tells a player what the game master has done, or the game master what is used up.
class Popup_GodActNotice final : public MatchPopup {
public:
    static const engine::TypeOf<Popup_GodActNotice> type;

    /// One that is open already is not opened again.
    static void Show(IScreenPort::Notice notice, int targetId);
    /// `name` is the notice's name in the texts.
    static void Show(const std::string& name, const std::string& pictureName, int targetId = kNobody);

private:
    engine::Ref<engine::Label> title, text;
    engine::Ref<engine::Image> picture;
};

struct ShowDto {
    const engine::Type* PopupType = nullptr;
};

/// Opens a popup by its class, and closes it again if that fails halfway.
class Show_PopupService final : public ui::FacadeComponent<ShowDto> {
public:
    static const engine::TypeOf<Show_PopupService> type;

private:
    void Operation() override;
    void HandleException(const std::exception&) override;
};

/// The selected seat, or else the speaker; nobody unless that is a player who is still in the game.
int GetGodTargetID();

}  // namespace hosted
