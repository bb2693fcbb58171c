/*
 * Adds a developer option that puts an icon on the home page, from which a match can be watched by
 * its id. The option calls Bootstrap, which registers a service that polls whether spectating is
 * available and shows or hides the icon to match. The icon opens the popup, which cleans and
 * checks the id and then runs SpectatorMatchEntryService. Failures of the entry are shown in the
 * popup.
 */
#include "engine/device/device.h"
#include "engine/kernel/strings.h"
#include "engine/view/text_input.h"
#include "foundation/data/data_manager.h"
#include "foundation/devtools/dev_options.h"
#include "foundation/util/log.h"
#include "match/live/spectator/spectator_match_entry_service.h"
#include "ui/home/home_board.h"
#include "ui/popups/base_popup.h"

using namespace engine;
using namespace foundation;

namespace match {

/// Enters a match by a pasted id.
class SpectatorTestEntryPopup final : public ui::BasePopup {
public:
    static const TypeOf<SpectatorTestEntryPopup> type;

private:
    // Strips blanks, braces and quotes from both ends, not from the middle. For " {abc}\n" the
    // first kept index is 2 and the last is 4, so substr(2, 3) gives "abc". Text made up of
    // nothing else gives an empty string, since find_first_not_of then finds no start.
    static std::string Cleaned(const std::string& pasted) {
        constexpr auto kWrapping = " \t\r\n{}\"";
        const auto first = pasted.find_first_not_of(kWrapping);
        return first == std::string::npos ? "" : pasted.substr(first, pasted.find_last_not_of(kWrapping) - first + 1);
    }
    void Paste() { input->Set(Cleaned(Device::Get().Clipboard())); }
    void Watch() {
        // Cleaned again because the text may have been typed or edited by hand instead of coming
        // through Paste.
        const auto matchId = Guid::Parse(Cleaned(input->Text()));
        if (!matchId || matchId->IsEmpty()) return error->SetKey("tv.test_entry.invalid");
        Enter(*matchId).Forget();
    }
    Task<> Enter(Guid matchId) {
        SetBusy(true);
        error->SetText("");
        // This local keeps the service alive across the await; dropping it would cancel the entry.
        const auto entry = Make<SpectatorMatchEntryService>();
        try {
            co_await entry->EnterAsync(matchId);
        } catch (const std::exception& failure) {
            error->SetText(failure.what());
            // Controls are released on failure alone. After a success they stay locked, as the
            // match's scene has been loaded.
            SetBusy(false);
        }
    }
    void SetBusy(bool busy) {
        input->interactable = !busy;
        watch->interactable = !busy;
    }

    Ref<TextInput> input;
    Ref<Label> error;
    Ref<Button> watch;
};

const TypeOf<SpectatorTestEntryPopup> SpectatorTestEntryPopup::type{
    "Features.Spectator.SpectatorTestEntryPopup",
    {Base<ui::BasePopup>(), Field("input", &SpectatorTestEntryPopup::input),
     Field("error", &SpectatorTestEntryPopup::error), Field("watch", &SpectatorTestEntryPopup::watch),
     Operation("Paste", &SpectatorTestEntryPopup::Paste), Operation("Watch", &SpectatorTestEntryPopup::Watch)}};

namespace {

/// Keeps an icon for that popup on the home page while spectating is available.
class ServerAuthoritativeSpectatorMetaTestEntry final : public Object, public Service {
public:
    static void Bootstrap() {
        // Choosing the option twice must not start a second polling loop.
        if (ServiceLocator::TryFind<ServerAuthoritativeSpectatorMetaTestEntry>()) return;
        ServiceLocator::Register(Make<ServerAuthoritativeSpectatorMetaTestEntry>()).Poll().Forget();
        LogInfo("[SpectatorMetaTestEntry] Bootstrap installed.");
    }

private:
    static constexpr auto kIcon = "[Spectator Test Entry Icon]";
    static constexpr double kPollIntervalSeconds = 1;

    Task<> Poll() {
        for (bool shown = false;; co_await RealSeconds(kPollIntervalSeconds)) {
            const bool available = Data<IsServerAuthoritativeSpectatorAvailable>();
            // Acts on changes alone. From shown = false, the readings false, true, true, false do
            // nothing, show, do nothing and hide. The wait sits in the loop's step, so continue
            // still passes through it.
            if (std::exchange(shown, available) == available) continue;
            if (available)
                ShowIcon();
            else
                ServiceLocator::Find<ui::HomeBoard>().Hide(kIcon);
        }
    }
    void ShowIcon() {
        ServiceLocator::Find<ui::HomeBoard>().Show(
            {.name = kIcon,
             .picture = "eyes",
             .text = "@tv.test_entry.icon",
             .side = ui::HomeIcon::Side::Left,
             .action = {this, [] { Popups().OpenPopup<SpectatorTestEntryPopup>(); }}});
        LogInfo("[SpectatorMetaTestEntry] Spectator test icon created.");
    }
};

const devtools::DevelopmentOptionsDefinition kSpectatorOptions{
    "Features.Spectator.SpectatorDevOptions",
    {{"Spectator", "Add Test Entry Icon", [] { ServerAuthoritativeSpectatorMetaTestEntry::Bootstrap(); }}}};

}  // namespace
}  // namespace match
