/*
 * Sets up the clans on a server: tables first, then membership, tag and chat routes that share one
 * ClanNews.
 */
#include "practice/clans/clans.h"

#include "practice/clans/clan_call.h"
#include "practice/clans/clan_chat_room.h"

namespace practice {

void Clans(Server& on) {
    ClanBook::CreateTables(on.store);
    const auto news = std::make_shared<ClanNews>(on);
    on.Keep(news);
    ServeClanMembership({on, *news});
    ServeClanTags({on, *news});
    ServeClanChat(on, *news);
}

}  // namespace practice
