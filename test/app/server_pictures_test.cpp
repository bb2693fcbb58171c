/*
 * Gives the avatar service two entries whose icons lie on the practice server, one a picture and
 * one not, and checks what is shown before and after loading.
 */
#include "assets/avatars/avatar_image.h"
#include "test/assets/assets_test.h"
#include "test/support/practice_server.h"

using namespace assets;

struct ServerPictures : test::AssetsTest {};

TEST_F(ServerPictures, AFaceThatOnlyTheServerHas) {
    test::PracticeServer server;
    foundation::ServiceLocator::Find<AvatarAssetService>().SetRemoteEntries(engine::Json{
        {"avatars",
         engine::Json::Array({{{"id", "102"}, {"icon", server.Address() + "/pictures/guest_woman_102.png"}},
                              {{"id", "x"}, {"icon", server.Address() + "/pictures/..%2Ffonts%2FDejaVuSans.png"}}})}});
    auto& image = Graphic<engine::Image>();
    AvatarImage::SetAvatarIcon(image, "102");
    // The default stands in until the download replaces it, recognised by its size of 320.
    EXPECT_EQ(image.sprite.name, "avatar_default_woman");
    EXPECT_TRUE(RunUntil([&] { return SizeOf(image.sprite) == 320; }));
    // This icon's address leads out of the pictures to a font, so no picture comes of it and the
    // default remains.
    EXPECT_EQ(Result(AvatarImage::LoadOrDefault("x")).name, "avatar_default");
}
