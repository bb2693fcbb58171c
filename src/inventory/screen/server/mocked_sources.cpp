/*
 * Serves the inventory's four sources from fixed values, without any request. Every requester
 * reports success, so the error paths of callers aren't exercised with this data. The item
 * builders number their records by position, which makes ids, priorities and quantities
 * predictable, and they leave out the picture URLs, as the slugs are meant for pictures in the
 * build.
 */
#include "inventory/screen/server/inventory_sources.h"

using engine::Task;

namespace inventory {
namespace {

std::vector<Sticker> MockedStickers() {
    constexpr int kCount = 50, kFirstCurrency = 1000, kFirstPicture = 1010;
    std::vector<Sticker> stickers;
    for (int i = 0; i < kCount; ++i) {
        // The first sticker has id 0, currency 1000, slug "spine_1010" and priority 0; the last
        // has id 49, currency 1049 and slug "spine_1059".
        const std::string slug = "spine_" + std::to_string(i + kFirstPicture);
        stickers.push_back({{i, int(ItemKind::Sticker), slug}, i + kFirstCurrency, "sticker_" + slug, i});
    }
    return stickers;
}

std::vector<Coupon> MockedCoupons() {
    std::vector<Coupon> coupons;
    for (auto slug : {"tomato", "egg", "Axe", "soda", "Boxing", "Heart", "bomb", "slipper", "100_vavuz_spray",
                      "100_white_spray", "axe_spray", "clown_spray", "balloon", "bullet", "Butter", "cake"}) {
        const int i = int(coupons.size());
        // Priority runs from 1 and quantity from 0: "tomato" gets id 0, priority 1 and quantity 0,
        // like a coupon that the player doesn't hold, and "egg" gets id 1, priority 2 and quantity
        // 1.
        coupons.push_back({{i, int(ItemKind::Coupon), slug}, i + 1, i});
    }
    return coupons;
}

std::vector<Decorative> MockedDecoratives() {
    // Of the chairs only number 5 is selected; SelectionId keeps kNoSelection for all items here.
    constexpr int kChairs = 9, kSelectedChair = 5, kType = int(ItemKind::Decorative);
    std::vector<Decorative> items;
    for (int n = 1; n <= kChairs; ++n)
        items.push_back({{n, kType, "decorative_chair_" + std::to_string(n)}, "chair", n == kSelectedChair});
    // One selected item for each of these sorts, so that every sub-tab of the mocked list has a
    // selection.
    for (std::string sort : {"frame", "speaker", "hand"})
        items.push_back({{0, kType, "decorative_" + sort + "_default"}, sort, true});
    return items;
}

std::vector<TableItem> MockedTableItems() {
    std::vector<TableItem> items;
    for (std::string name : {"bag-mahramane", "car-yellow", "gloves-brown", "gun-golden", "hat-cream-blue",
                             "jewel-box-dark-blue", "lighter-golden", "mask-red", "rose", "zereshk-polo"}) {
        const int i = int(items.size());
        // The index doubles as the day: "car-yellow" is on day 1 and "zereshk-polo" on day 9. The
        // first item gets 0, which TableItemPinPolicy doesn't take for a slot.
        items.push_back({{i, int(ItemKind::TableItem), "table-item-" + name}, {i}});
    }
    return items;
}

struct MockedInventorySectionRequester final : InventorySectionRequester {
    Task<InventoryResult<std::vector<InventorySectionDto>>> SendRequest() override {
        // The section types 2 to 5 have to match ItemKind, or GenerateSection makes no tab of
        // them. Only the stickers are marked as selected.
        const std::vector<InventorySectionDto> sections{
            {1, "استیکرها", 1, "sticker-section", "section_tab_icon_sticker", 2, true},
            {2, "ایموت‌ها", 2, "coupon-section", "section_tab_icon_coupon", 3},
            {3, "آیتم های تزئینی", 3, "decorative-section", "section_tab_icon_decorative", 4},
            {4, "آیتم های رومیزی", 4, "table-item-section", "section_tab_icon_tableitems", 5}};
        co_return InventoryResult<std::vector<InventorySectionDto>>{true, sections};
    }
};

struct MockedInventorySubSectionItemRequester final : InventorySubSectionItemRequester {
    Task<std::vector<SubTab>> SendRequest() override {
        co_return std::vector<SubTab>{
            {"chair", 1, "صندلی ها"}, {"hand", 1, "دست ها"}, {"frame", 1, "فریم ها"}, {"speaker", 1, "اسپیکر ها"}};
    }
};

struct MockedInventorySectionItemRequester final : InventorySectionItemRequester {
    Task<InventoryResult<SectionItems>> SendRequest(ItemKind kind) override {
        co_return InventoryResult<SectionItems>{true, ItemsOf(kind)};
    }
    static SectionItems ItemsOf(ItemKind kind) {
        if (kind == ItemKind::Sticker) return MockedStickers();
        if (kind == ItemKind::Coupon) return MockedCoupons();
        if (kind == ItemKind::Decorative) return MockedDecoratives();
        return MockedTableItems();
    }
};

struct MockedInventoryConfigProvider final : InventoryConfigProvider {
    Task<std::optional<RepositoryConfig>> GetConfig() override {
        // Ten days leave room for the table items on days 1 to 9, with day 10 free.
        co_return RepositoryConfig{.PinItemLimit = 8, .TableItemSelectionLimit = 10};
    }
};

}  // namespace

InventorySources InventorySources::Mocked() {
    return {engine::Make<MockedInventorySectionRequester>(), engine::Make<MockedInventorySubSectionItemRequester>(),
            engine::Make<MockedInventorySectionItemRequester>(), engine::Make<MockedInventoryConfigProvider>()};
}

}  // namespace inventory
