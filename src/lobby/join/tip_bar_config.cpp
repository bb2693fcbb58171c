/*
 * Chooses the tip to show next and words the waiting time. How far a player has come in the
 * ordered tips is kept in the device's preferences, so the choice depends on earlier calls, and
 * each call may move it on.
 */
#include "lobby/join/tip_bar_config.h"

#include "engine/device/store.h"
#include "engine/kernel/record.h"
#include "engine/kernel/utf8.h"
#include "foundation/services/configuration_manager.h"
#include "foundation/util/utility.h"
#include "ui/texts/localized_text.h"

namespace lobby {

using engine::Preferences;

TipBarConfig TipBarConfig::OfTheBuild() {
    return engine::FromJson<TipBarConfig>(foundation::ConfigurationFile("waiting_tips"));
}

std::string TipBarConfig::GetATipAndCacheTheFactThatItsShown() const {
    static constexpr const char *kSequential = "tips__should_show_sequential_tips",
                                *kLast = "tips__last_sequential_tip_shown";
    const auto &first = tipsThatShouldBeShownSequentiallyAtFirstInOrder, &random = tipsThatAreOkToBeShownRandomly;
    if (Preferences::Int(kSequential, 1) == 1) {
        // Starts at -1, so the first tip is number 0. With three ordered tips, three calls show 0,
        // 1 and 2; the fourth gets 3, switches the sequence off and goes on to a random tip.
        const std::int64_t next = Preferences::Int(kLast, -1) + 1;
        const bool goesOn = next < std::int64_t(first.size());
        Preferences::Set(kSequential, int(goesOn));
        if (goesOn) {
            Preferences::Set(kLast, next);
            return engine::Texts::Get(first[std::size_t(next)]);
        }
    }
    // One index runs over both lists: with 3 ordered and 5 random tips, 4 means random[1].
    const std::size_t any = foundation::Utility::GetRandomIndex(first.size() + random.size());
    return engine::Texts::Get(any < first.size() ? first[any] : random.at(any - first.size()));
}

std::string WaitingTimeText(int seconds) {
    using Texts = ui::GeneralStaticTexts;
    // Exactly 60 is still told in seconds; 61 becomes one minute and one second.
    std::string text = fmt::format("{} {}", seconds > 60 ? seconds % 60 : seconds, std::string(Texts::Second));
    if (seconds > 60)
        text = fmt::format("{} {} {} {}", seconds / 60, std::string(Texts::Minute), std::string(Texts::And), text);
    return engine::utf8::PersianDigits(text);
}

}  // namespace lobby
