/*
 * Checks that the fields of the data manager keep, forget and protect their values across
 * restarts. SetData changes a field and Data reads it from memory, while Preferences and Secrets
 * hold what is stored; Restart drops the memory, which tells stored values from merely remembered
 * ones. Several tests use raw keys, since key names and stored forms must stay fixed for saved
 * data to be found.
 */
#include "engine/device/store.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "test/support/game_test.h"

using namespace foundation;
using engine::Json;
using engine::Preferences;
using engine::Secrets;

namespace {

using Numbers = std::vector<int>;

struct LocalData : test::GameTest {
    LocalData() { Restart(); }
    // The stores are reloaded after the old services are gone and before the new manager is made,
    // so it starts from what was really kept.
    DataManager& Restart() {
        ServiceLocator::Clear();
        Preferences::Reload();
        Secrets::Reload();
        ServiceLocator::Init();
        return ServiceLocator::Register(engine::Make<DataManager>());
    }
    // Looked up on each call, as Restart replaces the manager.
    DataManager& Manager() { return ServiceLocator::Find<DataManager>(); }
};

TEST_F(LocalData, EveryKindOfValueOutlivesARestart) {
    // What these fields hold before anything is stored: empty text, -1 for the numbers, false, and
    // null for JSON.
    EXPECT_EQ(Data<ProfileName>(), "");
    EXPECT_EQ(Data<CupCount>(), -1);
    EXPECT_EQ(Data<NextCodeResendTime>(), -1);
    EXPECT_EQ(Data<AFKTimeoutDuration>(), -1);
    EXPECT_FALSE(Data<IsUserGuest>());
    EXPECT_TRUE(Data<LoanInventoryItems<Loaned::Sticker>>().IsNull());

    SetData<ProfileName>("سارا");
    SetData<CupCount>(12);
    // Too large for 32 bits, so a value narrowed on its way to storage or back would show here.
    SetData<NextCodeResendTime>(5'000'000'000);
    SetData<AFKTimeoutDuration>(2.5f);
    SetData<IsUserGuest>(true);
    MergeData<Friends>(Numbers{4, 2});
    SetData<HasSeenStarterPackPackageReminderPopupDictionaryDto>(std::map<int, bool>{{7, true}, {-1, false}});
    SetData<LoanInventoryItems<Loaned::Sticker>>(Json::Array({Json{{"id", 3}}}));
    Restart();
    EXPECT_EQ(Data<ProfileName>(), "سارا");
    EXPECT_EQ(Data<CupCount>(), 12);
    EXPECT_EQ(Data<NextCodeResendTime>(), 5'000'000'000);
    EXPECT_EQ(Data<AFKTimeoutDuration>(), 2.5f);
    EXPECT_TRUE(Data<IsUserGuest>());
    EXPECT_EQ(Data<Friends>(), (Numbers{4, 2}));
    EXPECT_EQ(Data<HasSeenStarterPackPackageReminderPopupDictionaryDto>(),
              (std::map<int, bool>{{7, true}, {-1, false}}));
    EXPECT_EQ(Data<LoanInventoryItems<Loaned::Sticker>>()[0]["id"], Json(3));
}

TEST_F(LocalData, KeysAndStoredFormsAreThoseOfEarlierVersions) {
    SetData<UUID>("u7");
    SetData<NextAvailableAd>(9);
    SetData<IsSeenBanPopup>(true);
    ReplaceData<DefaultAvatars>({"2"});
    SetData<LoanInventoryItems<Loaned::TableItem>>(Json::Array());
    // A key is the category, an underscore and the full type name. The stored forms differ: the
    // number 9 lies as text, a flag as the int 1 and a list as JSON.
    EXPECT_EQ(Preferences::Text("CoreAuth_Features.Core.DataManagement.UUID"), "u7");
    EXPECT_EQ(Preferences::Text("Profile_Features.Core.DataManagement.NextAvailableAd"), "9");
    EXPECT_EQ(Preferences::Int("MetaData_Features.Core.DataManagement.IsSeenBanPopup"), 1);
    EXPECT_EQ(Preferences::Text("Profile_Features.Core.DataManagement.DefaultAvatars"), "[\"2\"]");
    // The key spells a generic type as .NET does, with a backtick, the count of arguments and the
    // argument in square brackets. The name of the C++ template alone would not find it.
    EXPECT_EQ(
        Preferences::Text(
            "Feature_Features.Core.DataManagement.LoanInventoryItems`1[Features.Inventory.App.Domain.Model.TableItem]"),
        "[]");
}

TEST_F(LocalData, CredentialsLieInProtectedStorageOnly) {
    const std::string key = "CoreAuth_Features.Core.DataManagement.AccessToken";
    // A token that still lies in the open preferences is taken over at the start and its key
    // removed there, so the value survives the move.
    Preferences::Set(key, "old");
    Restart();
    EXPECT_EQ(Data<AccessToken>(), "old");
    EXPECT_FALSE(Preferences::Has(key));
    SetData<AccessToken>("s3cret");
    EXPECT_FALSE(Preferences::Has(key));
    Restart();
    EXPECT_EQ(Data<AccessToken>(), "s3cret");

    std::string printed;
    // The reader writes into a local text, so it must be taken off before that text goes out of
    // scope.
    logReader = [&](LogLevel, const std::string& line) { printed += line; };
    SetData<CohortName>("a");
    Manager().PrintAllFields();
    logReader = nullptr;
    EXPECT_EQ(printed.find("s3cret"), printed.npos);
    EXPECT_NE(printed.find("AccessToken:\n<hidden>\n\n"), printed.npos);
    EXPECT_NE(printed.find("CohortName:\n\"a\"\n\n"), printed.npos);

    // The wipe empties the storage alone; the token in memory lasts until a new manager finds
    // nothing to read.
    Manager().WipeAllPersistentData();
    EXPECT_EQ(Data<AccessToken>(), "s3cret") << "a wipe leaves the memory alone";
    Restart();
    EXPECT_EQ(Data<AccessToken>(), "");
}

TEST_F(LocalData, SomeBeginAnewAndSomeAreNeverStored) {
    SetData<Xp>(40);
    SetData<DesiredMatchTypeName>("ranked");
    SetData<SponsoredAdActive>(true);
    // Written past the manager, because this field is read at the start but its changes are not
    // stored: "6" below is lost and "5" comes back.
    Preferences::Set("Feature_Features.Core.DataManagement.GiftedPlayerAvatarId", "5");
    Restart();
    EXPECT_EQ(Data<Xp>(), 0);
    EXPECT_EQ(Data<DesiredMatchTypeName>(), "simple");
    EXPECT_FALSE(Data<SponsoredAdActive>());
    EXPECT_EQ(Data<GiftedPlayerAvatarId>(), "5");
    SetData<GiftedPlayerAvatarId>("6");
    // Xp was stored all along but is not read at the start, hence the 0 above. Reading its
    // category by hand brings the 40 back.
    Manager().ReadFieldsDataOfCategory(DataFieldCategory::Profile);
    EXPECT_EQ(Data<Xp>(), 40);
    Restart();
    EXPECT_EQ(Data<GiftedPlayerAvatarId>(), "5");
}

TEST_F(LocalData, WipesReachWhatTheyShould) {
    SetData<LastVersionBeforeUpdate>(31);
    SetData<ProfileName>("Sara");
    SetData<CupCount>(12);
    Manager().WipePersistentDataOfCategory(DataFieldCategory::Profile);
    // Reading after the wipe puts CupCount back to -1, while the text field keeps what is in
    // memory.
    Manager().ReadFieldsDataOfCategory(DataFieldCategory::Profile);
    EXPECT_EQ(Data<CupCount>(), -1);
    EXPECT_EQ(Data<ProfileName>(), "Sara") << "a text stays when nothing is stored";

    SetData<RefreshToken>("r");
    SetData<DesiredMatchTypeName>("ranked");
    // Resets memory and storage together. Fields return to their own defaults, here "simple" and
    // not an empty text. LastVersionBeforeUpdate is spared and goes only when Flags is wiped.
    Manager().ResetAll();
    EXPECT_EQ(Data<ProfileName>(), "");
    EXPECT_EQ(Data<RefreshToken>(), "");
    EXPECT_EQ(Data<DesiredMatchTypeName>(), "simple");
    Restart();
    EXPECT_EQ(Data<RefreshToken>(), "");
    EXPECT_EQ(Data<LastVersionBeforeUpdate>(), 31);
    Manager().WipePersistentDataOfCategory(DataFieldCategory::Flags);
    Restart();
    EXPECT_EQ(Data<LastVersionBeforeUpdate>(), -1);
}

TEST_F(LocalData, Lists) {
    using List = ListDataField<int>;
    // Each change works on the list that the one before it left. SetValue merges: {1, 2, 2, 3}
    // onto {2} keeps the 2 in front and adds 1 and 3. AppendValue lets a second 1 in, RemoveValue
    // takes one of the two away, and removing the missing 99 changes nothing.
    const std::pair<std::function<void(List&)>, Numbers> changes[] = {
        {[](List& list) { list.AddValue(2); }, {2}},
        {[](List& list) { list.SetValue({1, 2, 2, 3}); }, {2, 1, 3}},
        {[](List& list) { list.MoveItemOfIndexToFront(2); }, {3, 2, 1}},
        {[](List& list) { list.AppendValue({1}); }, {3, 2, 1, 1}},
        {[](List& list) { list.RemoveValue(1); }, {3, 2, 1}},
        {[](List& list) { list.RemoveValue(99); }, {3, 2, 1}},
        {[](List& list) { list.ReplaceValue({8}); }, {8}}};
    for (auto& [change, expected] : changes) {
        // The field is fetched anew for each change, because the restart below does away with the
        // manager it came from.
        change(Manager().GetFieldOfType<Friends>());
        EXPECT_EQ(Data<Friends>(), expected);
        Restart();
        EXPECT_EQ(Data<Friends>(), expected) << "after a restart";
    }
}

TEST_F(LocalData, DamagedDataCountAsNone) {
    // Broken JSON and a word where a number belongs each give the default and one error, and the
    // start goes on.
    Preferences::Set("Social_Features.Core.DataManagement.Friends", "[1,");
    Preferences::Set("CoreAuth_Features.Core.DataManagement.NextCodeResendTime", "soon");
    Restart();
    EXPECT_EQ(Data<Friends>(), Numbers{});
    EXPECT_EQ(Data<NextCodeResendTime>(), -1);
    EXPECT_EQ(TakeErrors().size(), 2u);
}

}  // namespace
