#pragma once
#include <deque>

#include "engine/view/portrait.h"
#include "engine/view/scroll_view.h"
#include "match/core/entry/match_objects.h"
#include "match/core/model/game_model.h"
#include "match/core/views/match_screen.h"

namespace match {

enum class Remark { Accuse, Vindicate, Challenge };

/// Two faces, and between them what the first has said of the second. Each kind of remark has its template:
/// "TableTalkLine_Accuse".
class TableTalkLine final : public engine::Component {
public:
    static const engine::TypeOf<TableTalkLine> type;
    void Set(const GameModel& model, int sender, int receiver);
    /// It has been said once more.
    void Repeat();

private:
    engine::Ref<engine::Image> senderFace, receiverFace;
    engine::Ref<engine::Label> senderName, receiverName, senderNumber, receiverNumber, times;
    int times_ = 1;
};

class TableTalkView final : public VornView {
public:
    static const engine::TypeOf<TableTalkView> type;
    static constexpr auto place = &MatchScreen::panel;
    /// On top of the earlier ones, of which the oldest goes.
    TableTalkLine& AddLine(Remark remark);
    void OnFrame(double seconds) override;

private:
    engine::Ref<engine::Node> content, silence;
    engine::Ref<engine::ScrollView> list;
    int kept = 12;
    double scrolledFor_ = 0;
    std::deque<engine::Ref<engine::Node>> lines_;
};

/// The signs at the seats are gone in seconds; the card below the table spells out the last ones, for who has looked
/// away.
class TableTalk final : public engine::Object {
public:
    TableTalk() { screen_->GetOrCreate<TableTalkView>(); }
    void Note(int sender, Remark remark, int receiver);

private:
    Needs<GameModel> model_;
    Needs<MatchScreen> screen_;
    engine::Ref<TableTalkLine> lastLine_;
    std::tuple<int, Remark, int> lastSaid_;
};

}  // namespace match
