/*
 * Picks the voice client: a registered VoiceClientSource supplies it, otherwise a new
 * UdpVoiceClient is made.
 */
#include "net/voice/voice_client.h"

#include "net/voice/udp_voice_client.h"

namespace net {

engine::Own<VoiceClient> MakeVoiceClient() {
    if (auto* source = foundation::ServiceLocator::TryFind<VoiceClientSource>()) return source->MakeClient();
    return engine::Make<UdpVoiceClient>();
}

}  // namespace net
