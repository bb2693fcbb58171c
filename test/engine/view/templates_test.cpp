#include "engine/kernel/template.h"

#include "engine/device/texts.h"
#include "engine/draw/style.h"
#include "engine/kernel/resources.h"
#include "engine/view/house_style.h"
#include "engine/view/layout.h"
#include "engine/view/widgets.h"
#include "test/support/game_test.h"

using namespace engine;

namespace {

class TemplatesTest : public test::GameTest {
protected:
    TemplatesTest() {
        Screen::Resize(540, 960);
        screen_ = &Root().AddChild("Screen").Add<Canvas>().GetNode();
    }
    Node* screen_;
};

struct PriceTag : Component {
    static const TypeOf<PriceTag> type;
    Ref<Image> coinIcon;
    Ref<Label> coinText;
    Ref<Component> shop;
};
const TypeOf<PriceTag> PriceTag::type{"Test.PriceTag",
                                      {Field("coinIcon", &PriceTag::coinIcon), Field("coinText", &PriceTag::coinText)}};

struct Popup_GiftOffer : Component {
    static const TypeOf<Popup_GiftOffer> type;
    void Close() { GetNode().Destroy(); }
    Ref<Label> titleText, messageText, buyButtonText;
    Ref<Button> closeButton, buyButton, cancelButton;
    Ref<TextInput> couponInput;
    Ref<Toggle> muteToggle;
    Ref<Slider> volume;
    Ref<ScrollView> list;
    Ref<PriceTag> price;
    Ref<Node> loading;
    Ref<CanvasGroup> group;
    std::vector<Ref<Image>> stars;
    int level = 0;
};
using Offer = Popup_GiftOffer;
const TypeOf<Offer> Offer::type{
    "Test.Popup_GiftOffer",
    {Field("titleText", &Offer::titleText), Field("messageText", &Offer::messageText),
     Field("closeButton", &Offer::closeButton), Field("buyButtonText", &Offer::buyButtonText),
     Field("buyButton", &Offer::buyButton), Field("cancelButton", &Offer::cancelButton),
     Field("couponInput", &Offer::couponInput), Field("muteToggle", &Offer::muteToggle),
     Field("volume", &Offer::volume), Field("list", &Offer::list), Field("price", &Offer::price),
     Field("loading", &Offer::loading), Field("group", &Offer::group), Field("stars", &Offer::stars),
     Field("level", &Offer::level), Operation("Close", &Offer::Close)}};

/// What leaves or deletes is the red button. In a row of several it isn't on the right.
void ExpectRedIsNotOnTheRight(Node& made) {
    for (auto* row : made.FindAll<HorizontalGroup>()) {
        std::vector<std::string> looks;  // from the right
        for (auto& child : row->GetNode().Children())
            if (auto* panel = child->Find<Panel>(); panel && child->Find<Button>()) looks.push_back(panel->style);
        if (looks.size() > 1) EXPECT_NE(looks.front(), "button.red") << made.name << ", " << row->GetNode().Path();
    }
}

}  // namespace

// Guards the whole project: a template that names a class, a field, a node, a picture, a style or a text wrongly fails
// here. They are made switched off, since much of what they hold wants a running game.
TEST_F(TemplatesTest, EveryTemplateIsMadeOnceWithoutAnError) {
    Texts::Load();
    ASSERT_TRUE(RunUntil([] { return Texts::Ready(); }));
    screen_->SetActive(false);
    for (auto& name : Templates::All()) {
        try {
            Node& made = Templates::Build(name, *screen_);
            for (auto* panel : made.FindAll<Panel>())
                if (panel->style != "plain") HouseBox(panel->style);
            for (auto* label : made.FindAll<Label>())
                label->Text();
            ExpectRedIsNotOnTheRight(made);
            made.Destroy();
        } catch (const std::exception& e) {
#ifdef PART_OF_THE_GAME
            if (std::string(e.what()).find("no component class") != std::string::npos)
                continue;  // lies in a folder that is not built now
#endif
            ADD_FAILURE() << name << ": " << e.what();
        }
        for (auto& error : TakeErrors())
            ADD_FAILURE() << name << ": " << error;
    }
}

TEST_F(TemplatesTest, AClassWithoutATemplateShowsAllItsFields) {
    auto& offer = Templates::Build<Offer>(*screen_);
    loop.Run(0.1);
    for (Component* part : std::initializer_list<Component*>{
             offer.titleText.Get(), offer.messageText.Get(), offer.buyButton.Get(), offer.cancelButton.Get(),
             offer.closeButton.Get(), offer.couponInput.Get(), offer.muteToggle.Get(), offer.volume.Get(),
             offer.list.Get(), offer.price.Get(), offer.price->coinIcon.Get(), offer.price->coinText.Get()}) {
        ASSERT_TRUE(part);
        Area area = part->GetNode().rect.WorldBounds();
        EXPECT_TRUE(part->Enabled() && area.w > 20 && area.h > 20)
            << part->GetNode().Path() << " " << area.w << " x " << area.h;
    }
    EXPECT_TRUE(offer.loading && offer.group);
    EXPECT_EQ(offer.messageText->Text(), "messageText");
    EXPECT_LT(offer.list->GetNode().rect.WorldBounds().Top(), offer.buyButton->GetNode().rect.WorldBounds().y)
        << "they lie below each other, in the order of their declaration";
    Ref<Offer> alive = &offer;
    Pointer::Tap(offer.GetNode().At("Panel/Close"));
    loop.Frame();
    EXPECT_FALSE(alive);
}

// No class that code may ask for by name fails to build, whatever it refers to.
TEST_F(TemplatesTest, TheHouseStyleServesEveryClass) {
    for (auto* type : Type::All()) {
        if (!type->add || type->fullName.starts_with("Test.")) continue;
        Own<Node> aside = Make<Node>("aside");
        try {
            Template(HouseStyle(*type)).Build(*aside);
        } catch (const std::exception& e) {
            ADD_FAILURE() << type->fullName << ": " << e.what() << "\n" << HouseStyle(*type).Text(2).substr(0, 2000);
        }
    }
}
