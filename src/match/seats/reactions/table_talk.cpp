/*
 * Keeps a short written record of what players have signalled about each other. TableTalk receives
 * each remark and either counts up the last line or has the view add a new one, which it then
 * fills with both players' faces, names and numbers. The view puts new lines on top, drops the
 * oldest and brings a list left scrolled back to the top.
 */
#include "match/seats/reactions/table_talk.h"

#include "assets/avatars/avatar_image.h"
#include "engine/motion/tween.h"
#include "match/core/texts/player_names.h"
#include "match/core/texts/seat_number.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace match {

const TypeOf<TableTalkLine> TableTalkLine::type{
    "Vorn.TableTalkLine",
    {Field("senderFace", &TableTalkLine::senderFace), Field("senderName", &TableTalkLine::senderName),
     Field("receiverFace", &TableTalkLine::receiverFace), Field("receiverName", &TableTalkLine::receiverName),
     Field("senderNumber", &TableTalkLine::senderNumber), Field("receiverNumber", &TableTalkLine::receiverNumber),
     Field("times", &TableTalkLine::times)}};
const TypeOf<TableTalkView> TableTalkView::type{
    "Vorn.TableTalkView",
    {Base<VornView>(), Field("content", &TableTalkView::content), Field("silence", &TableTalkView::silence),
     Field("list", &TableTalkView::list), Field("kept", &TableTalkView::kept)}};

// Both players must be in the model, as `at` throws for a missing key. Note checks that
// beforehand.
void TableTalkLine::Set(const GameModel& model, int sender, int receiver) {
    assets::AvatarImage::SetAvatarIcon(*senderFace, model.Players.at(sender).AvatarId);
    assets::AvatarImage::SetAvatarIcon(*receiverFace, model.Players.at(receiver).AvatarId);
    senderName->SetText(ShownName(model, sender));
    senderNumber->SetText(SeatNumber(sender));
    receiverName->SetText(ShownName(model, receiver));
    receiverNumber->SetText(SeatNumber(receiver));
}

void TableTalkLine::Repeat() {
    // The count starts at 1 for the line itself, so the first repetition shows ×2.
    times->SetText("×" + ui::NumberText(++times_));
    Tween::PunchScale(times->GetNode(), {0.6, 0.6}, 0.4, 4);
}

TableTalkLine& TableTalkView::AddLine(Remark remark) {
    silence->SetActive(false);
    Node& line = Templates::Build("TableTalkLine_" + EnumName(remark), *content);
    line.MakeFirst();
    // Starts flat and unfolds to its full height.
    line.rect.scale = {1, 0};
    Tween::Scale(line, {1, 1}, 0.3).SetEase(Ease::OutBack);
    lines_.push_front(&line);
    // With the default of 12, the thirteenth line pushes out the first. The node is destroyed
    // before its entry is popped, as the entry is what leads to it.
    if (std::ssize(lines_) > kept) {
        lines_.back()->Destroy();
        lines_.pop_back();
    }
    return *line.Find<TableTalkLine>();
}

/// A list that was scrolled returns to the newest line after a while.
void TableTalkView::OnFrame(double seconds) {
    constexpr double kSecondsToRead = 5;
    const bool leftScrolled = content->rect.position.y > 1 && !list->Dragging();
    // Adds up only unbroken time away from the top; dragging the list or returning to the top
    // starts the count again.
    scrolledFor_ = leftScrolled ? scrolledFor_ + seconds : 0;
    if (scrolledFor_ < kSecondsToRead) return;
    list->Stop();
    list->SetVertical(1);
}

void TableTalk::Note(int sender, Remark remark, int receiver) {
    if (!model_->Players.contains(sender) || !model_->Players.contains(receiver)) return;
    // Sender, remark and receiver must all match the line before. If 3 accuses 5 twice, one line
    // shows ×2; with another remark in between, the second accusation gets a line of its own.
    const std::tuple said(sender, remark, receiver);
    // The Ref is tested too, because before the first remark there is no line to repeat.
    if (lastLine_ && said == lastSaid_) return lastLine_->Repeat();
    lastSaid_ = said;
    lastLine_ = &screen_->GetOrCreate<TableTalkView>().AddLine(remark);
    lastLine_->Set(*model_, sender, receiver);
}

}  // namespace match
