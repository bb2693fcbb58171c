#pragma once
#include "engine/view/graphics.h"

namespace shop {

enum class SpecialOfferItemType { Gem, Coin, Sticker, Avatar, Default, Decorative, TableItem };

struct SpecialOfferSingleItemData {
    SpecialOfferItemType itemType = SpecialOfferItemType::Default;
    int count = 0;
    std::vector<std::string> nonCurrencyIds;  // of avatars and stickers; for the other kinds the URLs of their pictures
    std::map<std::string, std::string> loans{};  // "for 3 days", by such an id
};

class SpecialOfferRemoteImageItem final : public engine::Component {
public:
    static const engine::TypeOf<SpecialOfferRemoteImageItem> type;
    /// A picture that doesn't come leaves the template's.
    engine::Task<> Setup(std::string imageUrl);

private:
    engine::Ref<engine::Image> icon;
};

/// One kind of a special offer's goods. Several things of that kind slide by in turn.
class SpecialOfferSingleItem final : public engine::Component {
public:
    static const engine::TypeOf<SpecialOfferSingleItem> type;
    void Setup(const SpecialOfferSingleItemData& data);

private:
    engine::Node* AddContent(SpecialOfferItemType itemType, const std::string& id);
    engine::Image& AddPicture(const std::string& name);
    engine::Task<> Cycle();

    engine::Sprite blueBackArt, goldBackArt, coinArt, gemArt;
    engine::Ref<engine::Image> background;
    engine::Ref<engine::Label> count;
    engine::Ref<engine::Node> itemsHolder;
};

}  // namespace shop
