#include "match/seats/emotes/emote_view.h"

#include "assets/emotes/emote_asset_service.h"
#include "engine/sound/sound.h"
#include "foundation/settings/setting_data.h"

using namespace engine;

namespace match {

const TypeOf<EmoteView> EmoteView::type{"Vorn.EmoteView",
                                        {Base<VornView>(), Field("skeletonGraphic", &EmoteView::skeletonGraphic),
                                         Field("icon", &EmoteView::icon), Field("group", &EmoteView::group)}};

void EmoteView::SetEmoteAsset(const EmoteAsset& asset) {
    emote_ = asset;
    skeletonGraphic->GetNode().SetActive(asset.Definition != nullptr);
    icon->GetNode().SetActive(asset.Definition == nullptr);
    if (!asset.Definition) return icon->Show(asset.Id);

    skeletonGraphic->time_scale = 0;  // the hit's first frame is the thing in flight
    skeletonGraphic->material = asset.Definition->Material;
    skeletonGraphic->SetData(asset.Definition->Skeleton, asset.Definition->HitAnimation, false);
}

void EmoteView::MoveTo(const Node& target, Callback<void()> onComplete, Ease ease) {
    constexpr Vec2 kTopOfArc{1.25, 1.25};
    constexpr double kFullTurn = 360, kOneFlash = 1;
    Node& node = GetNode();
    const double seconds = emote_.Motion.MoveSeconds;
    if (emote_.Motion.ZAxis)
        Sequence(node)
            .Append(Tween::Scale(node, kTopOfArc, seconds / 2).SetEase(Ease::OutQuad))
            .Append(Tween::Scale(node, {1, 1}, seconds / 2).SetEase(Ease::InQuad));
    if (emote_.Motion.Rotate) Tween::Turn(node, kFullTurn, seconds).SetEase(Ease::OutQuad);
    Tween::MoveWorld(node, target.rect.WorldPosition(), seconds)
        .SetEase(ease, kOneFlash)
        .OnComplete(this, [this, onComplete] {
            onComplete();
            Land().Forget();
        });
}

/// What lay only on the disk as it was thrown has been decoded in flight.
void EmoteView::ShowDefinitionIfReady() {
    auto* emotes = foundation::ServiceLocator::TryFind<assets::EmoteAssetService>();
    if (auto ready = emotes ? emotes->TryGetReady(emote_.Id) : nullptr)
        SetEmoteAsset({emote_.Id, emote_.Motion, ready});
}

Task<> EmoteView::Land() {
    constexpr double kFadeSeconds = 1;
    if (!emote_.Definition) ShowDefinitionIfReady();
    skeletonGraphic->time_scale = 1;
    if (emote_.Definition && !emote_.Definition->HitSound.empty())
        Sound::Play(emote_.Definition->HitSound, {.volume = foundation::SettingData::Stored().sfxVolume});
    co_await RealSeconds(emote_.Motion.StaySeconds);
    Tween::Fade(*group, 0, kFadeSeconds).OnComplete(this, [this] { GetNode().Destroy(); });
}

}  // namespace match
