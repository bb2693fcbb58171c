/*
 * Checks that what the match looks up by enumeration really exists among the assets and behaves in
 * use. The first tests walk whole enumerations and the order of roles. The next ones drive an
 * SFXViewManager on the test's clock and watch its layers and the tasks it returns, under changing
 * settings, locale, pause, sound pack and restriction. The last two resolve cosmetics by name or
 * download, and draw a sheet of pieces that is compared with an empty screen.
 */
#include "match/core/assets/match_assets.h"

#include "assets/avatars/avatar_image.h"
#include "assets/sound_packs/sound_pack_service.h"
#include "engine/app/app.h"
#include "engine/kernel/resources.h"
#include "engine/view/portrait.h"
#include "foundation/settings/restriction_service.h"
#include "foundation/settings/setting_data.h"
#include "match/core/assets/asset_table.h"
#include "match/core/assets/cosmetics.h"
#include "match/core/assets/sounds.h"
#include "match/transport/contract/flow.h"
#include "test/assets/assets_test.h"
#include "test/assets/packs.h"

using namespace match;
using Id = SoundTypeAssetUniqueIdentifier;

namespace {

struct MatchAssetsTest : test::AssetsTest {
    /// All members of an enumeration that have art.
    template <class Key> static std::vector<Key> Members(const char* group) {
        // Goes by the names in the asset table, not by the enumeration, so members without art are
        // left out. The value is taken unchecked: every entry of the group must be named after a
        // member of Key.
        std::vector<Key> members;
        for (auto& [name, entry] : AssetTable::Group(group).Members())
            members.push_back(engine::EnumValue<Key>(name).value());
        return members;
    }
    static bool Loads(const engine::Sprite& picture) { return bool(picture); }
    /// The pixels in which two pictures of the screen differ where the node lies.
    static int CountChanges(const engine::Texture& before, const engine::Texture& after, const engine::Node& node) {
        // World coordinates have their origin in the middle of the screen and grow upwards, while
        // pixels count from the top left. In a picture of 1080 by 1920, an x of -528 and a top of
        // 948 give column 12 and row 12. Nothing clips the range, so the node must lie inside both
        // pictures.
        const engine::Area area = node.rect.WorldBounds();
        const int left = int(area.x) + after.Width() / 2, top = after.Height() / 2 - int(area.Top());
        int count = 0;
        for (int y = top; y < top + int(area.h); ++y)
            for (int x = left; x < left + int(area.w); ++x)
                count += before.Pixels()[y * before.Columns() + x] != after.Pixels()[y * after.Columns() + x];
        return count;
    }
};

}  // namespace

// A picture, figure or text that is missing is logged, and so fails the test.
TEST_F(MatchAssetsTest, EveryMemberHasWhatItNeeds) {
    for (auto id : engine::EnumAll<PhaseAnnouncerAssetUniqueIdentifiers>()) {
        EXPECT_FALSE(GetAsset(id).GetTitleText().empty());
        EXPECT_EQ(Loads(GetAsset(id).sprite), bool(GetAsset(id).sprite));
    }
    for (auto id : Members<GameplayPopupIdentifier>("GameplayPopupIdentifier")) {
        auto& popup = GetAsset(id);
        EXPECT_TRUE(popup.moderatorExpression->Has(popup.moderatorAnimation) && Loads(popup.abilityImage));
        // The title and the message are fetched for what they may log; unlike the texts of the
        // buttons, they may be empty.
        popup.Title();
        popup.Message();
        for (std::size_t i = 0; i < popup.buttons.size(); ++i)
            EXPECT_FALSE(popup.ButtonText(i).empty());
    }
    for (auto role : engine::EnumAll<RoleType>()) {
        // None has no asset, and asking for it throws, as the last check of this test confirms.
        if (role == RoleType::None) continue;
        EXPECT_TRUE(Loads(GetAsset(role).roleIcon) && Loads(GetAsset(role).roleTexture));
        GetAsset(role).RoleName();
        GetAsset(role).RoleDescription();
    }
    for (auto card : engine::EnumAll<LastMoveCardType>())
        if (card != LastMoveCardType::None) EXPECT_TRUE(Loads(GetAsset(card).icon) && Loads(GetAsset(card).texture));
    for (auto side : engine::EnumAll<WinnerSide>())
        EXPECT_TRUE(GetAsset(side).boarder.Sliced() && Loads(GetAsset(side).emblem));
    for (auto id : engine::EnumAll<GameResultAssetUniqueId>())
        EXPECT_TRUE(Loads(GetAsset(id).resultTitleSprite) && Loads(GetAsset(id).resultFrameSprite));
    for (auto id : engine::EnumAll<PlayerSelectorAssetIdentifier>())
        EXPECT_TRUE(GetAsset(id).skeletonDataAsset->Has(GetAsset(id).spineAnimation));
    for (auto id : engine::EnumAll<PlayerHighLightAssetIdentifier>())
        EXPECT_TRUE(GetAsset(id).skeletonDataAsset->Has(GetAsset(id).spineAnimation));
    // A sound without any clip throws at at(0), and one whose clip has no length fails the
    // comparison.
    for (auto id : engine::EnumAll<Id>())
        EXPECT_GT(engine::Sound::Length(SoundAsset::Of(id).audioClips.at(0)), 0) << engine::EnumName(id);
    EXPECT_THROW(GetAsset(RoleType::None), std::out_of_range);
}

TEST_F(MatchAssetsTest, TheBookOfRolesGoesRound) {
    RoleType role = RoleType::CitizenRoleType;
    std::set<RoleType> seen;
    // The walk stops at the first role met twice. That this is the starting role shows one closed
    // ring; a chain that ran into a smaller ring would stop elsewhere.
    while (seen.insert(role).second) {
        EXPECT_EQ(GetPreviousRoleConfigType(GetNextRoleConfigType(role)), role);
        role = GetNextRoleConfigType(role);
    }
    EXPECT_EQ(role, RoleType::CitizenRoleType);
    EXPECT_EQ(seen.size(), 11u);
    // None stands outside the ring and leads into it at the citizen.
    EXPECT_EQ(GetNextRoleConfigType(RoleType::None), RoleType::CitizenRoleType);
}

TEST_F(MatchAssetsTest, EffectsFollowEachOtherAndClicksDontDisturb) {
    foundation::SettingData settings;
    // Stores the default settings, so that the sounds do not depend on what was stored before.
    settings.Store();
    auto sounds = engine::Make<SFXViewManager>();
    sounds->PlayBackGroundSound(Id::GameplayBGM);
    auto story = sounds->PlayMultipleSound({Id::DoctorWakeup, Id::AskDoctor, Id::Confirm});
    const double first = engine::Sound::Length("narrator/fa/DoctorWakeup");
    const double second = engine::Sound::Length("narrator/fa/AskDoctor");
    // Stops halfway through the second of the three clips. If they lasted 2 and 4 seconds, this
    // would be at second 4, with 2 seconds of the second clip still to come.
    loop.Run(first + second / 2);
    // Clicks have a layer of their own, so even two in a row leave the story on its layer
    // untouched.
    sounds->PlayUISound(Id::ButtonClick);
    sounds->PlayUISound(Id::ButtonClick);
    EXPECT_FALSE(story.Done());
    EXPECT_TRUE(sounds->Player().IsPlayingSound(SFXSoundLayers::SFXLayer));

    auto shot = sounds->PlaySFXSound(Id::FinalShot);  // something happens in the middle of it
    loop.Frame();
    EXPECT_FALSE(story.Done());  // the clip that was cut still takes its time, and the third never comes
    // The remaining half of the cut clip, and a little more to get past its end. The shot is
    // longer than that, so it must still be playing.
    loop.Run(second / 2 + 0.1);
    EXPECT_TRUE(story.Done());
    // A story that was cut short ends normally and not with an exception, so whoever awaits it
    // simply goes on.
    EXPECT_NO_THROW(story.await_resume());
    EXPECT_FALSE(shot.Done());
    // Its full length once more is surely enough, since part of the shot has already been played.
    loop.Run(engine::Sound::Length("narrator/fa/FinalShot"));
    EXPECT_TRUE(shot.Done());
    EXPECT_FALSE(sounds->Player().IsPlayingSound(SFXSoundLayers::SFXLayer));
    EXPECT_TRUE(sounds->Player().IsPlayingSound(SFXSoundLayers::BackgroundLayer));
}

TEST_F(MatchAssetsTest, EveryLineIsSpokenInTheLanguageOfThePlayerUnlessTheVoiceIsOff) {
    foundation::SettingData settings;
    std::set<std::string> heard;
    const auto hear = [&] {
        for (Id id : engine::EnumAll<Id>()) {
            // Looked up anew on each pass, because the clip's name depends on the locale and the
            // voice setting at that moment.
            const SoundAsset sound = SoundAsset::Of(id);
            if (!sound.voiceLine) continue;
            EXPECT_GT(engine::Sound::Length(sound.audioClips.at(0)), 0.2) << sound.audioClips[0];
            heard.insert(sound.audioClips[0]);
        }
    };
    hear();
    const std::size_t lines = heard.size();
    EXPECT_TRUE(heard.contains("narrator/fa/AskDoctor"));
    engine::Texts::SetLocale("en");
    hear();
    EXPECT_TRUE(heard.contains("narrator/en/AskDoctor"));
    settings.ravisVoice = false;
    settings.Store();
    hear();
    // The three passes (Persian, English, voice off) must give three full sets of names with none
    // in common: 40 lines would make 120 names. With the voice off, a line therefore still has a
    // clip of its own, and it is longer than 0.2 seconds.
    EXPECT_EQ(heard.size(), 3 * lines);
    // The locale is shared by the whole process and has to be put back for the tests that follow.
    engine::Texts::SetLocale("fa");
}

TEST_F(MatchAssetsTest, TheMusicChangesWithTheNight) {
    auto sounds = engine::Make<SFXViewManager>();
    const auto begin = [&](const Message& phase) {
        sounds->BeginPhase(phase);
        return sounds->Player().ClipOn(SFXSoundLayers::BackgroundLayer);
    };
    EXPECT_TRUE(sounds->Player().IsPlayingSound(SFXSoundLayers::BackgroundLayer)) << "also while players are awaited";
    EXPECT_EQ(begin(NightAnnouncementResponse()), "music_night");
    EXPECT_EQ(begin(DayAnnouncementResponse()), "music_day");
}

TEST_F(MatchAssetsTest, TheMusicRestsBehindAnotherApp) {
    auto sounds = engine::Make<SFXViewManager>();
    const auto plays = [&] { return sounds->Player().IsPlayingSound(SFXSoundLayers::BackgroundLayer); };
    engine::App::paused.Raise(true);
    loop.Run(1);
    EXPECT_FALSE(plays());
    // A phase that begins during the pause starts no music, but its choice is kept: on return the
    // night's clip plays and not the one from before.
    sounds->BeginPhase(NightAnnouncementResponse());
    EXPECT_FALSE(plays());
    engine::App::paused.Raise(false);
    EXPECT_TRUE(plays());
    EXPECT_EQ(sounds->Player().ClipOn(SFXSoundLayers::BackgroundLayer), "music_night");
}

TEST_F(MatchAssetsTest, ANarratorPackSpeaksOneOfItsRecordingsAndLeavesOtherLinesSilent) {
    // Two recordings of different length, so that the test can tell which one was picked by
    // whether it is over after one second.
    const test::Files files{{"AskDoctor/1.wav", engine::Resources::Text("sounds/tab.wav")},
                            {"AskDoctor/2.wav", engine::Resources::Text("sounds/emote_boom.wav")}};
    http.On("GET", "/old.zip", {.body = test::Zip(files)});
    auto& packs = foundation::ServiceLocator::Find<assets::SoundPackService>();
    packs.SetRemoteEntries(
        engine::Json::Parse(R"({"packs": [{"id": "old", "content": {"url": "http://a.example/old.zip"}}]})"));
    packs.Select("old");
    auto sounds = engine::Make<SFXViewManager>();
    // Gives the pack time to be fetched and unpacked before a line is asked of it.
    test::RunFor(1);

    std::set<bool> wasShort;
    // The choice is random, so it is repeated until both lengths have been seen. If both were
    // equally likely, 64 tries would miss one of them about once in 2 to the power of 63.
    for (int i = 0; i < 64 && wasShort.size() < 2; ++i) {
        auto line = sounds->PlaySFXSound(Id::AskDoctor);
        loop.Run(1);
        wasShort.insert(line.Done());
    }
    EXPECT_EQ(wasShort.size(), 2u);
    // The pack holds no recording of this line. Its task is done at once, so nobody waits for a
    // silent narrator.
    EXPECT_TRUE(sounds->PlaySFXSound(Id::CityWin).Done());
    EXPECT_FALSE(sounds->PlaySFXSound(Id::Confirm).Done());  // no voice line
}

TEST_F(MatchAssetsTest, InAForeignLanguageNothingIsHeardOrWaitedFor) {
    struct Restricted final : engine::Object, foundation::RestrictionService {
        bool IsRestricted() override { return true; }
    };
    // From here on the service reports a restriction, whatever the settings say.
    foundation::ServiceLocator::Register(engine::Make<Restricted>());
    auto sounds = engine::Make<SFXViewManager>();
    sounds->PlayBackGroundSound(Id::GameplayBGM);
    sounds->PlayUISound(Id::ButtonClick);
    // The tasks must be finished at once and not merely silent, or a scene that awaits the
    // narrator would stand still for the length of the clips.
    EXPECT_TRUE(sounds->PlayMultipleSound({Id::DoctorWakeup, Id::AskDoctor}).Done());
    EXPECT_TRUE(sounds->PlaySFXSound(Id::CityWin).Done());
    for (auto layer : engine::EnumAll<SFXSoundLayers>())
        EXPECT_FALSE(sounds->Player().IsPlayingSound(layer));

    // The restriction holds in the manager and not in its player, so a sound given directly to the
    // player is heard all the same.
    sounds->Player().SetSoundPlayer(SoundAsset::Of(Id::ButtonClick).audioClips, SFXSoundLayers::UILayer);
    auto click = sounds->Player().PlayNormalSound(SFXSoundLayers::UILayer);  // as the console does
    EXPECT_TRUE(sounds->Player().IsPlayingSound(SFXSoundLayers::UILayer));
}

TEST_F(MatchAssetsTest, WhatPlayersWearOrElseWhatAllHave) {
    // The size of 6 marks the downloaded picture and tells it from a built-in one.
    http.On("GET", "/chair.png", {.body = Png(6)});
    http.On("GET", "/gone.png", {.status = 404});
    EXPECT_EQ(SizeOf(Result(Cosmetics::Chair("http://a.example/chair.png"))), 6);
    EXPECT_EQ(Result(Cosmetics::Chair("")).name, "chair_default");
    EXPECT_FALSE(Result(Cosmetics::AvatarFrame("")));
    EXPECT_EQ(SizeOf(Result(Cosmetics::Grave("http://a.example/chair.png")).Sprite), 6);
    EXPECT_EQ(Result(Cosmetics::Grave("coffin")).Sprite.name, "coffin");
    // A grave may be an animated figure instead of a sprite, and callers have to ask which it is.
    EXPECT_TRUE(Result(Cosmetics::Grave("ghost")).IsSpine());
    // A name that climbs out of its folder and a download that answers 404 both end at the common
    // headstone.
    for (auto none : {"", "../coffin", "http://a.example/gone.png"})
        EXPECT_EQ(Result(Cosmetics::Grave(none)).Sprite.name, "headstone") << none;

    auto& hand = Graphic<engine::SkeletonGraphic>();
    for (auto [gesture, animation] :
         std::map<assets::HandGesture, std::string>{{assets::HandGesture::Like, "like"},
                                                    {assets::HandGesture::Dislike, "dislike"},
                                                    {assets::HandGesture::Vote, "vote"},
                                                    {assets::HandGesture::Challenge, "challenge"}}) {
        // Apply returns the name of the animation it chose; playing it then proves that the hand's
        // skeleton really has it.
        EXPECT_EQ(HandSkeletonBinder::Apply(hand, "", gesture), animation);
        EXPECT_TRUE(hand.Play(animation));
    }
}

// With PICTURES, the sheet can be looked at.
TEST_F(MatchAssetsTest, EachPieceCanBeSeen) {
    engine::Screen::Resize(1080, 1920);
    engine::Templates::Build("Background", *canvas);
    test::RunFor(0.1);
    // Taken after the background has been drawn and before the first piece, so that any later
    // difference comes from the pieces.
    const auto empty = engine::App::Picture();
    std::vector<engine::Node*> pieces;
    double x = 0, y = 0, row = 0;
    // Sets pieces from left to right and starts a new row when the next one would pass 1060. Cards
    // 140 wide advance by 150: the seventh starts at 900 and ends at 1040, the eighth would end at
    // 1190 and wraps. The new row lies below the tallest piece of the old one, 206 lower for cards
    // 194 high.
    auto place = [&](engine::Vec2 size) -> engine::Node& {
        if (x + size.x > 1060) {
            x = 0;
            y += row + 12;
            row = 0;
        }
        auto& node = canvas->AddChild("Piece " + std::to_string(pieces.size()));
        // Anchored and pivoted at the top left corner, so the position is that of the piece's own
        // corner, and going down the sheet means a negative y.
        node.rect.anchorMin = node.rect.anchorMax = node.rect.pivot = {0, 1};
        node.rect.SetSize(size);
        node.rect.position = {x + 12, -y - 12};
        x += size.x + 10;
        row = std::max(row, size.y);
        pieces.push_back(&node);
        return node;
    };
    auto move = [&](engine::Vec2 size, const std::shared_ptr<const engine::SkeletonData>& figure,
                    const std::string& animation) {
        place(size).AddChild("Figure").Add<engine::SkeletonGraphic>().SetData(figure, animation);
    };
    auto show = [&](const engine::Sprite& sprite, engine::Vec2 size) {
        auto& image = place(size).Add<engine::Image>();
        image.sprite = sprite;
        image.keep_aspect = true;
    };
    for (auto role : Members<RoleType>("RoleType"))
        show(GetAsset(role).roleTexture, {140, 194});
    for (auto card : Members<LastMoveCardType>("LastMoveCardType"))
        show(GetAsset(card).texture, {140, 194});
    struct Seat {
        const char *chair, *frame, *avatar;
    };
    for (auto& [chair, frame, avatar] : std::vector<Seat>{{"chair_default", "", "7"},
                                                          {"chair_royal", "frame_gold", "6"},
                                                          {"chair_leaf", "frame_leaf", "nobody"},
                                                          {"chair_night", "frame_night", "2"},
                                                          {"chair_default", "frame_fire", "5"}}) {
        auto& seat = place({200, 200});
        // Adds a square part to the seat. The calls below go from the chair to the portrait to the
        // frame, which at 164 is wider than the portrait's 130 and so surrounds it.
        auto add = [&](double height, double size) -> engine::Node& {
            auto& node = seat.AddChild("Part");
            node.rect.SetSize({size, size});
            node.rect.position = {0, height};
            return node;
        };
        add(24, 190).Add<engine::Image>().sprite = engine::Sprite::Named(chair);
        assets::AvatarImage::SetAvatarIcon(add(-20, 130).Add<engine::Portrait>(), avatar);
        if (*frame) add(-17, 164).Add<engine::Image>().sprite = engine::Sprite::Named(frame);
    }
    // Far beyond the edge, so the next piece begins a new row even if the current one has room
    // left.
    x = 2000;
    for (auto id : {PlayerSelectorAssetIdentifier::Default, PlayerSelectorAssetIdentifier::Detective,
                    PlayerSelectorAssetIdentifier::Doctor, PlayerSelectorAssetIdentifier::Psychologist})
        move({240, 230}, GetAsset(id).skeletonDataAsset, GetAsset(id).spineAnimation);
    x = 2000;
    for (auto gesture : {"like", "dislike", "vote", "challenge"})
        move({240, 180}, engine::SkeletonData::Named("hand"), gesture);
    x = 2000;
    for (auto side : Members<WinnerSide>("WinnerSide")) {
        auto& plate = place({330, 84});
        plate.Add<engine::Image>().sprite = GetAsset(side).boarder;
        auto& name = plate.AddChild("Name");
        name.rect.Stretch();
        auto& label = name.Add<engine::Label>();
        label.SetLook("heading");
        // Names of roles serve as sample text, to show how a heading sits on each side's plate.
        label.SetText(GetAsset(side == WinnerSide::Vavuz ? RoleType::GodFatherRoleType : RoleType::PsychiatristRoleType)
                          .RoleName());
    }
    for (auto id : Members<GameResultAssetUniqueId>("GameResultAssetUniqueId")) {
        auto& result = place({300, 300});
        result.Add<engine::Image>().sprite = GetAsset(id).resultFrameSprite;
        auto& sign = result.AddChild("Sign");
        sign.rect.SetSize({150, 150});
        sign.Add<engine::Image>().sprite = GetAsset(id).resultTitleSprite;
    }
    Picture("match_assets");
    const auto full = engine::App::Picture();
    // A card covers 140 by 194, or 27160 pixels, so 1000 is less than 4 percent of it: enough to
    // show that something was drawn, without asking how it looks.
    for (const engine::Node* piece : pieces)
        EXPECT_GT(CountChanges(*empty, *full, *piece), 1000) << piece->name;
}
