/*
 * Plays an AudioSource's clip through a single voice. Volume and muting stay in the component and
 * reach the voice as one number, so they also hold for the next Play.
 */
#include "engine/sound/audio_source.h"

namespace engine {

const TypeOf<AudioSource> AudioSource::type{
    "Engine.AudioSource",
    {Optional("clip", &AudioSource::clip), Optional("pitch", &AudioSource::pitch), Optional("loop", &AudioSource::loop),
     Optional("volume", &AudioSource::volume_)}};

void AudioSource::Play(double delay) {
    Stop();
    // While the component is disabled, Play only stops what was playing.
    if (Enabled()) voice_ = Sound::Play(clip, {.volume = Audible(), .pitch = pitch, .delay = delay, .loop = loop});
}

void AudioSource::SetVolume(double volume) {
    volume_ = volume;
    voice_.SetVolume(Audible());
}

void AudioSource::SetMuted(bool muted) {
    muted_ = muted;
    voice_.SetVolume(Audible());
}

}  // namespace engine
