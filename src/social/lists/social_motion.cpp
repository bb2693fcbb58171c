#include "social/lists/social_motion.h"

#include "engine/motion/tween.h"
#include "engine/view/canvas.h"

using namespace engine;

namespace social::SocialMotion {
namespace {

constexpr double kStagger = 0.035;
constexpr int kStaggeredRows = 12;

void CompleteMotions(Node& target) { Tween::Kill(target, true); }

struct Exit {
    double fadeSeconds;
    Vec2 scale;
    double scaleSeconds;
    Ease scaleEase;
};

void Leave(Node& target, const Exit& exit, Callback<void()> done) {
    if (!target.Active()) return done();
    CompleteMotions(target);
    CanvasGroup& group = target.FindOrAdd<CanvasGroup>();
    group.blocks_touches = false;
    Sequence(target)
        .Append(Tween::Fade(group, 0, exit.fadeSeconds).SetEase(Ease::InQuad))
        .Join(Tween::Scale(target, exit.scale, exit.scaleSeconds).SetEase(exit.scaleEase))
        .OnComplete(&target, [done] { done(); });
}

}  // namespace

void Press(Node& target, double strength) {
    CompleteMotions(target);
    Tween::PunchScale(target, {-strength, -strength}, 0.22, 6, 0.6);
}

void Bounce(Node& target, double delay) {
    CompleteMotions(target);
    Tween::PunchScale(target, {0.28, 0.28}, 0.4, 6, 0.6).SetDelay(delay);
}

void Refuse(Node& target) {
    CompleteMotions(target);
    Tween::PunchTurn(target, 14, 0.35, 10, 0.5);
}

void Spin(Node& icon) {
    Tween::Kill(icon);
    Tween::TurnBy(icon, -360, 0.7).SetLoops(-1);
}

void StopSpinning(Node& icon) {
    Tween::Kill(icon);
    icon.rect.rotation = 0;
}

void PopIn(Node& target, double delay, double fromScale) {
    CompleteMotions(target);
    CanvasGroup& group = target.FindOrAdd<CanvasGroup>();
    const double alpha = std::exchange(group.alpha, 0);
    target.rect.scale = {fromScale, fromScale};
    Sequence(target)
        .Insert(delay, Tween::Fade(group, alpha, 0.18).SetEase(Ease::OutQuad))
        .Insert(delay, Tween::Scale(target, {1, 1}, 0.32).SetEase(Ease::OutBack))
        .OnEnd(&group, [&group, alpha] {
            group.alpha = alpha;
            group.GetNode().rect.scale = {1, 1};
        });
}

void PopInInTurn(Node& row, int order) { PopIn(row, std::min(order, kStaggeredRows) * kStagger, 0.9); }

void Reveal(const std::vector<Node*>& rows) {
    int order = 0;
    for (Node* row : rows)
        if (row && row->Active()) PopInInTurn(*row, order++);
}

void RevealChildren(Node& parent) {
    std::vector<Node*> rows;
    for (const Own<Node>& child : parent.Children())
        rows.push_back(child.get());
    Reveal(rows);
}

void Open(Node& page) { PopIn(page, 0, 0.96); }

void Close(Node& page, Callback<void()> done) { Leave(page, {0.16, {0.97, 0.97}, 0.16, Ease::InQuad}, done); }

void FoldAway(Node& target, Callback<void()> done) { Leave(target, {0.2, {1.04, 0}, 0.22, Ease::InBack}, done); }

void Restore(Node& target) {
    CompleteMotions(target);
    target.rect.scale = {1, 1};
    if (CanvasGroup* group = target.Find<CanvasGroup>()) {
        group->alpha = 1;
        group->blocks_touches = true;
    }
}

}  // namespace social::SocialMotion
