/*
 * Feeds a SoundStream by hand and compares the samples it gives back, then opens the system's
 * headset to see when it counts as in use. The stream tests need no sound card, as they call
 * MixInto themselves.
 */
#include "engine/sound/headset.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

/// The left channel of the next frames.
std::vector<float> Played(SoundStream& stream, std::size_t frames) {
    std::vector<float> both(2 * frames), left;
    stream.MixInto(both.data(), frames);
    for (std::size_t i = 0; i < frames; ++i)
        left.push_back(both[2 * i]);
    return left;
}

TEST(SoundStreams, WaitForTheirReserveAtTheStartAndAfterRunningEmpty) {
    SoundStream stream;
    // One sample short of the reserve gives silence and uses up nothing; the missing sample sets
    // the stream going. Asking for one frame more than it holds runs it empty, so the next level
    // has to wait again.
    for (float level : {0.1f, 0.2f, 0.3f, 0.4f}) {  // around the ring's end
        stream.Write(std::vector(SoundStream::kStartSamples - 1, level));
        EXPECT_EQ(Played(stream, 4), std::vector(4, 0.f));
        stream.Write(std::vector(1, level));
        auto expected = std::vector(SoundStream::kStartSamples, level);
        expected.push_back(0);
        EXPECT_EQ(Played(stream, expected.size()), expected);
    }
}

TEST(SoundStreams, DropWhatExceedsTheirLength) {
    SoundStream stream;
    stream.Write(std::vector(SoundStream::kMaxSamples - 1, 0.1f));
    // Only one place is left, so the first of these 100 samples is kept and the other 99 are
    // dropped.
    stream.Write(std::vector(100, 0.2f));
    const auto played = Played(stream, SoundStream::kMaxSamples + 100);
    EXPECT_EQ(std::ranges::count(played, 0.1f), SoundStream::kMaxSamples - 1);
    EXPECT_EQ(std::ranges::count(played, 0.2f), 1);
}

TEST(SystemHeadset, IsInUseWhileItRecordsOrPlays) {
    // SDL reads the variable when it opens its sound, so it has to be set before the first
    // Headset::Get() of the process.
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    Headset& headset = Headset::Get();
    if (!headset.HasMicrophone()) GTEST_SKIP() << "an earlier test has opened a sound card without a microphone";
    auto microphone = headset.OpenMicrophone();
    ASSERT_TRUE(microphone);
    EXPECT_FALSE(microphone->IsUnplugged());
    EXPECT_TRUE(headset.IsInUse());
    microphone.reset();
    EXPECT_FALSE(headset.IsInUse());
    auto stream = std::make_shared<SoundStream>();
    headset.Play(stream);
    EXPECT_TRUE(headset.IsInUse());
    stream->Close();
    EXPECT_FALSE(headset.IsInUse());
}

}  // namespace
}  // namespace engine
