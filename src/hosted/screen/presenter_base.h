#pragma once
#include "engine/kernel/type.h"
#include "engine/motion/tween.h"
#include "engine/view/graphics.h"
#include "foundation/settings/sounds.h"
#include "hosted/ports/seat_ports.h"
#include "ui/util/presenter_utility.h"

namespace hosted {

/// The base of the match screen's views. Its waits end when it is disabled.
class BasePresenter : public engine::Component {
public:
    static const engine::TypeOf<BasePresenter> type;
    void Wait(double seconds, Done doneAction);
    /// At once when `frameNumber` is 0 or less.
    void WaitFrame(Done doneAction, int frameNumber);

protected:
    std::optional<engine::Task<>> activeCoroutine;  // of the last Wait

private:
    engine::Task<> CallAfterSeconds(double seconds, Done action);
    engine::Task<> CallAfterFrames(int frames, Done action);
};

enum class Side { Left, Right, Up, Down };
enum class BoardRelatedPosition { UpperLeft, UpperRight, LowerLeft, LowerRight, UpCenter, DownCenter };

/// A place at the table. A card that is shown elsewhere has no `transform`.
struct PlayerTransformSide {
    engine::Ref<engine::Node> transform;
    Side side = Side::Right;
    BoardRelatedPosition boardRelatedPosition = BoardRelatedPosition::LowerRight;
};

struct PresenterUtility : ui::PresenterUtility {
    static constexpr engine::Color green{0.05, 0.65, 0.04, 1};
    static constexpr engine::Color yellow{0.9, 0.73, 0.015, 1};
    static constexpr engine::Color orange{1, 0.486, 0.027, 1};
    static constexpr engine::Color red{0.937, 0.02, 0.023, 1};
    static constexpr engine::Color gray{0.5, 0.5, 0.5, 1};
    static constexpr std::array colorSequence{green, yellow, orange, red};

    /// The index in `colorSequence` for a countdown of which this share is left.
    static int GetColor(double remainPercent);
    /// In the chosen language; empty for a role that is never dealt.
    static std::string TranslateRoleToPersian(RoleList role);
    /// Minutes and seconds; whole hours are dropped.
    static std::string GetPersianTime(std::int64_t seconds);
    static std::string ConvertToPersianNumber(std::string_view text);
    static foundation::SoundType GetRoleWakeupType(RoleList role);
    /// A bar's width between the first on a phone (0) and the second on a tablet (1).
    static double CalcHudFooterWidth(double aspectPercent, double transformScale, std::pair<double, double> widths);
};

struct ColorExtensionMethod {
    static engine::Color SetColorAlpha(engine::Color color, bool state) { return color.WithAlpha(state ? 1 : 0); }
    static engine::Color SetColorAlpha(engine::Color color, int alpha) { return color.WithAlpha(alpha / 255.0); }
    static engine::Tween FadeColor(engine::Graphic& graphic, bool state, double seconds) {
        return engine::Tween::Tint(graphic, SetColorAlpha(graphic.color, state), seconds);
    }
};

struct StringExtensionMethod {
    /// Puts a line break at every multiple of the index, counting the breaks before it too.
    static std::string InsertNewLines(const std::string& text, std::size_t newLineIndex);
};

/// Changes a label's text like a typewriter: erases back to what both texts share, and types the rest.
class TextAnimateWriter final : public engine::Component {
public:
    static const engine::TypeOf<TextAnimateWriter> type;
    /// `speed` is in seconds a letter. Returns how long the change takes, in typed letters.
    int AnimateText(engine::Label& target, const std::string& newMessage, double speed, const std::string& prevMessage);
    void OnFrame(double seconds) override;

private:
    struct Step {
        const std::string* text;
        std::size_t length;  // of the text's beginning that is shown
        double seconds;
    };
    std::string before_, after_;
    engine::Ref<engine::Label> target_;
    std::vector<Step> steps_;
    std::size_t next_ = 0;
    double timer_ = 0;
};

}  // namespace hosted
