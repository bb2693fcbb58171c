/*
 * Provides delayed calls for views, helpers for colours, times, sounds and widths, and a
 * typewriter effect for labels. Text is cut only at the letter boundaries found by CutsOf, so a
 * letter of several bytes is never split. AnimateText prepares a list of steps, and OnFrame then
 * plays them by the time that has passed.
 */
#include "hosted/screen/presenter_base.h"

#include "engine/kernel/utf8.h"
#include "foundation/util/utility.h"
#include "match/core/assets/match_assets.h"

using namespace engine;

namespace hosted {
namespace {

/// Where the text can be cut: before its first letter, after it, and so on up to its end.
std::vector<std::size_t> CutsOf(const std::string& text) {
    std::vector<std::size_t> cuts{0};
    while (cuts.back() < text.size())
        cuts.push_back(utf8::After(text, cuts.back()));
    return cuts;
}

}  // namespace

const TypeOf<BasePresenter> BasePresenter::type{"Features.Hosted.BasePresenter", {}};
const TypeOf<TextAnimateWriter> TextAnimateWriter::type{"Features.Hosted.TextAnimateWriter", {}};

void BasePresenter::Wait(double seconds, Done doneAction) {
    // Only the latest wait is held, in place of the one before; WaitFrame's are detached and not
    // held.
    activeCoroutine = WhileEnabled(CallAfterSeconds(seconds, std::move(doneAction)));
}

void BasePresenter::WaitFrame(Done doneAction, int frameNumber) {
    WhileEnabled(CallAfterFrames(frameNumber, std::move(doneAction))).Forget();
}

Task<> BasePresenter::CallAfterSeconds(double seconds, Done action) {
    co_await Seconds(seconds);
    action();
}

Task<> BasePresenter::CallAfterFrames(int frames, Done action) {
    for (; frames > 0; --frames)
        co_await EndOfFrame();
    action();
}

int PresenterUtility::GetColor(double remainPercent) {
    constexpr std::array kLastShareOfColor{0.7, 0.4, 0.1};
    // Counts the limits not yet exceeded, which gives 0 to 3: 0.8 gives 0, 0.7 gives 1, 0.5 also
    // 1, and 0.05 gives 3. The limits must stay one fewer than the colours.
    return int(std::ranges::count_if(kLastShareOfColor, [&](double share) { return remainPercent <= share; }));
}

std::string PresenterUtility::TranslateRoleToPersian(RoleList role) {
    const match::RoleType shared = ToRoleType(role);
    return shared == match::RoleType::None ? "" : match::GetText(shared);
}

std::string PresenterUtility::GetPersianTime(std::int64_t seconds) {
    return ConvertToPersianNumber(foundation::Utility::GetTimeInStringFormatMinuteAndSeconds(seconds));
}

std::string PresenterUtility::ConvertToPersianNumber(std::string_view text) { return utf8::PersianDigits(text); }

foundation::SoundType PresenterUtility::GetRoleWakeupType(RoleList role) {
    using enum foundation::SoundType;
    if (IsVavuz(role)) return WakeupVavuz;
    switch (role) {
    case RoleList::DieHard: return WakeupDiehard;
    case RoleList::Doctor: return WakeupDoctor;
    case RoleList::Detective: return WakeupDetective;
    case RoleList::Professional: return WakeupProfessional;
    case RoleList::Psychiatrist: return WakeupPsychitrist;
    default: return Default;
    }
}

double PresenterUtility::CalcHudFooterWidth(double aspectPercent, double transformScale,
                                            std::pair<double, double> widths) {
    // Above 1 the scale is ignored. Otherwise widths of 100 and 300 at an aspect of 0.5 and a
    // scale of 1 give 200, and a negative aspect gives 100.
    if (aspectPercent > 1) return widths.second;
    return widths.first + (widths.second - widths.first) * std::max(aspectPercent, 0.0) * transformScale;
}

std::string StringExtensionMethod::InsertNewLines(const std::string& text, std::size_t newLineIndex) {
    const auto cuts = CutsOf(text);
    // An index of 0 allows no breaks, which also keeps the remainder below from dividing by zero.
    std::size_t breaks = newLineIndex == 0 ? 0 : (cuts.size() - 1) / newLineIndex;
    std::string broken;
    std::size_t letters = 0;
    for (std::size_t next = 1; next < cuts.size(); ++next) {
        broken.append(text, cuts[next - 1], cuts[next] - cuts[next - 1]);
        // A break counts as a letter too, so later lines are shorter by one: ten letters with
        // index 4 become "abcd", "efg" and "hij".
        for (++letters; breaks > 0 && letters % newLineIndex == 0; --breaks, ++letters)
            broken += '\n';
    }
    return broken;
}

int TextAnimateWriter::AnimateText(Label& target, const std::string& newMessage, double speed,
                                   const std::string& prevMessage) {
    constexpr int kErasedPerTyped = 4;
    before_ = prevMessage;
    after_ = newMessage;
    const auto before = CutsOf(before_);
    const auto after = CutsOf(after_);
    const auto alike = std::size_t(std::ranges::mismatch(before_, after_).in1 - before_.begin());
    std::size_t shared = 0;
    // Counts shared cuts, not letters. The cut at 0 is always shared, so the count is at least 1
    // and the `length - 1` below stays in range. The limit keeps out letters that agree only in
    // their first bytes.
    while (shared < std::min(before.size(), after.size()) && before[shared] == after[shared] && after[shared] <= alike)
        ++shared;
    steps_.clear();
    // From "Hello" to "Help" this shows "Hello", "Hell", "Hel", and the typing then shows "Hel",
    // "Help". If either text is empty, nothing is erased step by step.
    if (!before_.empty() && !after_.empty())
        for (std::size_t length = before.size(); length >= shared; --length)
            steps_.push_back({&before_, before[length - 1], speed / kErasedPerTyped});
    for (std::size_t length = shared; length <= after.size(); ++length)
        steps_.push_back({&after_, after[length - 1], speed});
    target_ = &target;
    next_ = 0;
    return int(after.size() - shared) + int(before.size() - shared) / kErasedPerTyped;
}

void TextAnimateWriter::OnFrame(double seconds) {
    if (!target_ || next_ == steps_.size()) return;
    // A long frame plays several steps: at 0.1 seconds a step and a timer of 0, a frame of 0.25
    // plays three and leaves 0.05 to wait.
    for (timer_ -= seconds; timer_ < 0 && next_ < steps_.size(); ++next_) {
        const Step& step = steps_[next_];
        target_->SetText(step.text->substr(0, step.length));
        timer_ += step.seconds;
    }
}

}  // namespace hosted
