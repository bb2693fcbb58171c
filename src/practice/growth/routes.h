#pragma once

namespace practice {

class Server;

void ServeEcosystem(Server& on);   // the studio's other games: ecosystem.json
void ServePartnerAds(Server& on);  // partner_ads.json

}  // namespace practice
