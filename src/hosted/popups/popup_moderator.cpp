/*
 * Types a message letter by letter and shows a picture, objects or a copy of something on the
 * table with it. Setup starts the typing and lets the type of the content pick one of the Show
 * overloads. Each of them times its closing by GetWriteTime, so a longer message stays open
 * longer.
 */
#include "hosted/popups/popup_moderator.h"

#include "engine/kernel/template.h"
#include "engine/kernel/utf8.h"
#include "engine/motion/tween.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/log.h"
#include "match/flow/header/typed_text.h"

namespace hosted {

using namespace engine;

namespace {

// A message of 20 units takes 1.4 seconds to type and closes after 3.4.
constexpr double kModeratorLetterSeconds = 0.07, kModeratorReadSeconds = 2;

}  // namespace

const TypeOf<Popup_Moderator> Popup_Moderator::type{
    "Features.Hosted.Popup_Moderator",
    {Base<MatchPopup>(), Field("imageTransform", &Popup_Moderator::imageTransform),
     Field("mainImage", &Popup_Moderator::mainImage), Field("message", &Popup_Moderator::message)}};

void Popup_Moderator::Setup(const ui::ModeratorData& data, Callback<void()> onCloseCurrentModerator) {
    CallWhenGone(std::move(onCloseCurrentModerator));
    // Has to come before Show, since it sets the length behind GetWriteTime. With a length of 0
    // the reading time alone would count.
    StartPlayMessage(data.message);
    std::visit([this](auto& content) { Show(content); }, data.content);
}

double Popup_Moderator::GetWriteTime(double plus) const {
    return double(messageChangeLength_) * kModeratorLetterSeconds + plus;
}

void Popup_Moderator::OnDisable() {
    // The original comes back here and not at the end of the flight, so it also returns when the
    // popup goes away midway.
    if (hiddenOriginal_) hiddenOriginal_->SetActive(true);
    MatchPopup::OnDisable();
}

void Popup_Moderator::StartPlayMessage(const std::string& text) {
    // Counts units and not bytes. A Persian letter takes two bytes in UTF-8, so text.size() would
    // stretch the time to about double.
    messageChangeLength_ = std::size_t(utf8::Units(text));
    WhileEnabled(match::TypeText(text, kModeratorLetterSeconds, {message.Get(), &Label::SetText})).Forget();
    foundation::PlaySound(foundation::SoundType::TypingSound, 1, 0, float(GetWriteTime()));
}

void Popup_Moderator::Show(const ui::SingleTransform& content) {
    constexpr double kLiftedScale = 1.249, kRestSeconds = 0.75, kFlightSeconds = 1.25;
    // Without an object on the table there is nowhere to fly to, so only the text is shown.
    if (!content.image || !content.image->Parent()) {
        foundation::LogWarning("[Popup_Moderator]: the object of a message isn't on the table");
        return CloseAfter(GetWriteTime(kModeratorReadSeconds));
    }
    imageTransform->SetActive(true);
    Node& copy = Copy(*content.image, *imageTransform);
    copy.rect.scale = {kLiftedScale, kLiftedScale};
    const Vec2 home = content.image->rect.WorldPosition();
    hiddenOriginal_ = content.image;
    hiddenOriginal_->SetActive(false);
    // Rest and flight add up to the 2 reading seconds of the other contents. For 20 units the copy
    // waits 2.15 seconds, flies for 1.25, and the closing starts at 3.4.
    Sequence(*this)
        .AppendWait(GetWriteTime(kRestSeconds))
        .Call(&copy, [this, &copy] { copy.MoveTo(GetNode(), true); })
        .Append(Tween::MoveWorld(copy, home, kFlightSeconds).SetEase(Ease::InOutQuad))
        .Call(this, [this] { Close({}, kCloseDelay); });
}

void Popup_Moderator::Show(const ui::SingleSprite& content) {
    mainImage->sprite = content.sprite;
    mainImage->GetNode().SetActive(bool(content.sprite));
    CloseAfter(GetWriteTime(kModeratorReadSeconds));
}

// These objects are moved and not copied, so they leave their former parent. Empty entries are
// skipped, and the scale is reset because an object may bring another one along.
void Popup_Moderator::Show(const ui::GameObjectList& content) {
    imageTransform->SetActive(true);
    for (auto& object : content.gameObjects) {
        if (!object) continue;
        object->MoveTo(*imageTransform);
        object->rect.scale = {1, 1};
        object->SetActive(true);
    }
    CloseAfter(GetWriteTime(kModeratorReadSeconds));
}

}  // namespace hosted
