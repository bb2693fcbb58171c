// Measures what players would feel. Built without the sanitizers; each part has a header in test/bench.
//   bench [PART]...   for example: bench draw
#include <cstring>

#include "engine/draw/painter.h"
#include "engine/kernel/resources.h"
#include "test/bench/boards.h"
#include "test/bench/busy_table.h"
#include "test/bench/chat.h"
#include "test/bench/clans.h"
#include "test/bench/draw.h"
#include "test/bench/friends.h"
#include "test/bench/hosted.h"
#include "test/bench/inventory.h"
#include "test/bench/lists.h"
#include "test/bench/match.h"
#include "test/bench/motion.h"
#include "test/bench/pictures.h"
#include "test/bench/scene.h"
#include "test/bench/season.h"
#include "test/bench/shop.h"
#include "test/bench/speech.h"
#include "test/bench/start.h"
#include "test/bench/supporter.h"
#include "test/bench/voice.h"
#include "test/support/temp_folders.h"

int main(int argc, char** argv) {
    engine::Resources::AddRootsBesideProgram();
    engine::WarmRasterMemory(1080, 1920);  // as the game's window does
    const test::TempFolders folders;       // never the data of the player on this machine
    const std::pair<const char*, void (*)()> parts[] = {{"draw", bench::Drawing::Run},
                                                        {"motion", bench::Moving::Run},
                                                        {"scene", bench::Scene::Run},
                                                        {"start", bench::Start::Run},
                                                        {"match", bench::Match::Frames},
                                                        {"friends", bench::FriendsList::Run},
                                                        {"inventory", bench::Inventory::Run},
                                                        {"lists", bench::Lists::Run},
                                                        {"pictures", bench::Pictures::Run},
                                                        {"voice", bench::Voice::Run},
                                                        {"speech", bench::Speech::Run},
                                                        {"season", bench::Season::Run},
                                                        {"table", bench::BusyTable::Run},
                                                        {"shop", bench::Shop::Run},
                                                        {"boards", bench::Boards::Run},
                                                        {"chat", bench::Chat::Run},
                                                        {"clans", bench::Clans::Run},
                                                        {"banners", bench::HomeBanners::Run},
                                                        {"memory", bench::Match::Memory},
                                                        {"hosted", bench::HostedTable::Frames},
                                                        {"hosted_memory", bench::HostedTable::Memory}};
    for (auto [name, run] : parts)
        if (argc == 1 || std::any_of(argv + 1, argv + argc, [&](auto wanted) { return !std::strcmp(wanted, name); }))
            run();
}
