/*
 * Plays sounds by name and hands out voices to control them. Play lets Clips choose and load a
 * file, gives the mixer a channel for it and returns a Voice that shares its State with the
 * player's list. The end of a voice is timed here by EndAfter, apart from the audio thread, which
 * ends the channel by itself. So voices also run their time without a sound card, just with no
 * channel.
 */
#include "engine/sound/sound.h"

#include "engine/kernel/chance.h"
#include "engine/kernel/resources.h"
#include "engine/sound/sound_card.h"

namespace engine {

struct Sound::Voice::State {
    Completion<> over;
    Ref<Loop> loop = &Loop::Get();
    double length = 0;
    std::shared_ptr<Channel> channel;  // null without a sound card
    // A voice belongs to the Loop in which it was started and is over when that is gone, even if
    // its clip isn't.
    bool Alive() const { return loop && !over.Result().Done(); }
};

namespace {

constexpr double kLeastLoopFade = 0.005;         // seconds; a loop may begin in the middle of a tone
constexpr std::size_t kMostKeptBytes = 4 << 20;  // of short clips, for the next time
using Path = std::string;

/// The index of sound files and the cache of loaded clips.
class Clips {
public:
    /// One of the files that the name stands for; empty when there is none.
    Path Choose(const std::string& name) {
        // A path to an existing file is taken as it is and comes back unchanged, by which callers
        // tell it from an indexed name.
        if (name.find('/') != std::string::npos && std::filesystem::is_regular_file(name)) return name;
        auto found = files_.find(name);
        if (found == files_.end()) {
            IndexFiles();
            // emplace leaves an entry that IndexFiles has just made as it is. Otherwise it stores
            // an empty list, so an unknown name costs only one search of the files.
            found = files_.emplace(name, std::vector<Path>()).first;  // looked for once only
        }
        auto& files = found->second;
        return files.empty() ? Path()
                             : files[std::uniform_int_distribution<std::size_t>(0, files.size() - 1)(Chance())];
    }
    /// The game's own short clips stay while they were played lately; others go when nothing plays them any more.
    std::shared_ptr<SoundClip> Get(const Path& path, bool keep, SoundClip::Use use) {
        auto clip = open_[path].lock();
        if (!clip) {
            clip = SoundClip::Open(path, use);
            // A streamed clip isn't entered in open_, so each call opens its own.
            if (clip->IsStream()) return clip;
            open_[path] = clip;
        }
        if (keep) Keep(clip);
        return clip;
    }
    double Seconds(const Path& path, bool keep) {
        if (auto clip = open_[path].lock()) return clip->Seconds();
        auto known = seconds_.find(path);
        double seconds = known != seconds_.end() ? known->second : SoundClip::Seconds(path);
        if (keep) seconds_[path] = seconds;
        return seconds;
    }

private:
    void Keep(const std::shared_ptr<SoundClip>& clip) {
        if (clip->Bytes() > kMostKeptBytes / 8) return;  // a few spoken lines would drive out all clicks
        // Moves the clip to the end, so the front is the one played longest ago and the first to
        // go. A clip dropped while it plays lives on through its channel.
        std::erase(kept_, clip);
        kept_.push_back(clip);
        std::size_t bytes = 0;
        for (auto& kept : kept_)
            bytes += kept->Bytes();
        for (; bytes > kMostKeptBytes && kept_.size() > 1; kept_.pop_front())
            bytes -= kept_.front()->Bytes();
    }
    void IndexFiles() {
        for (auto& file : Resources::List("sounds")) {
            std::filesystem::path path = std::filesystem::path(file).lexically_relative("sounds").replace_extension();
            // "steps/wood_12" is entered under its own name and as "steps/wood", where one of the
            // group is chosen at random. "door2" has no underscore before its number and gets only
            // its own name. For a name of digits alone, npos + 1 is 0 and the group is empty.
            std::string name = path.generic_string(), group = name.substr(0, name.find_last_not_of("0123456789") + 1);
            Path full = Resources::Find(file).string();
            auto add = [&](const std::string& as) {
                auto& files = files_[as];
                // The index is made anew for each unknown name; without this check a file would be
                // listed twice.
                if (std::find(files.begin(), files.end(), full) == files.end()) files.push_back(full);
            };
            add(name);
            if (group.size() < name.size() && group.ends_with('_')) add(group.substr(0, group.size() - 1));
        }
    }
    std::map<std::string, std::vector<Path>> files_;
    std::map<Path, std::weak_ptr<SoundClip>> open_;
    std::map<Path, double> seconds_;
    std::deque<std::shared_ptr<SoundClip>> kept_;  // the last one played is the last
};

// Play and a fading Stop can both start one for the same voice. The first to finish ends it, and
// Set is then called again.
Task<> EndAfter(Completion<> over, double seconds) {
    co_await RealSeconds(seconds);
    over.Set();
}

}  // namespace

/// What plays. Never destroyed, like the sound card.
struct Sound::Player {
    Clips clips;
    Mixer* mixer = SoundCardMixer();
    std::vector<std::shared_ptr<Voice::State>> voices;
    Voice music;
    std::string musicName;
    std::set<std::string> reported;

    static Player& Get() {
        static Player& player = *new Player;
        return player;
    }
};

void Sound::Voice::Stop(double fade) const {
    if (!Playing()) return;
    // Only asks the audio thread to fade; the channel's slot is freed once the fade is done.
    if (state_->channel) state_->channel->stop = float(std::max(fade, 0.));
    // While it fades, the voice still counts as playing.
    if (fade > 0)
        EndAfter(state_->over, fade).Forget();
    else
        state_->over.Set();
}
void Sound::Voice::SetVolume(double volume) const {
    if (state_ && state_->channel) state_->channel->volume = float(std::max(volume, 0.));
}
bool Sound::Voice::Playing() const { return state_ && state_->Alive(); }
double Sound::Voice::Length() const { return state_ ? state_->length : 0; }
Task<> Sound::Voice::Finished() const {
    if (state_) return state_->over.Result();
    // An empty voice gives a task that is done already, so nobody waits forever.
    Completion<> over;
    over.Set();
    return over.Result();
}

Sound::Voice Sound::Play(const std::string& name, How how) {
    Player& player = Player::Get();
    std::erase_if(player.voices, [](auto& voice) {
        // The Loop of this voice is gone, so nobody is left to stop its sound.
        if (!voice->loop && voice->channel) voice->channel->stop = 0;
        if (voice->Alive()) return false;
        voice->channel.reset();  // whoever still holds the voice doesn't hold minutes of music
        return true;
    });
    Voice voice;
    voice.state_ = std::make_shared<Voice::State>();
    auto& state = *voice.state_;
    player.voices.push_back(voice.state_);
    // The pitch divides the length below, so it must stay above zero.
    how.pitch = std::clamp(how.pitch, 0.05, 20.);
    how.delay = std::max(how.delay, 0.);
    try {
        Path path = player.clips.Choose(name);
        if (path.empty()) throw std::runtime_error("there is no sound '" + name + "'");
        // path != name means that the file came from the index; only such clips are kept for the
        // next time.
        auto clip = player.clips.Get(path, path != name, how.loop ? SoundClip::Use::Loop : SoundClip::Use::Once);
        state.length = clip->Seconds() / how.pitch;
        if (player.mixer) {
            auto channel = std::make_shared<Channel>();
            channel->clip = clip;
            channel->pitch = how.pitch;
            channel->delay = how.delay;
            channel->fade = how.loop ? std::max(how.fade, kLeastLoopFade) : how.fade;
            channel->cutAfter = how.cutAfter;
            channel->loop = how.loop;
            channel->volume = float(std::max(how.volume, 0.));
            // When the mixer is full the voice has no channel: it stays silent but still ends
            // after its usual time.
            if (player.mixer->Add(channel)) state.channel = channel;
        }
    } catch (const std::exception& e) {
        // Each name is reported only once, however often it is played.
        if (player.reported.insert(name).second) errorLog(e.what());
        // A failed loop has to end like any other sound; as a loop without cutAfter it would get
        // no EndAfter below.
        how.loop = false;
    }
    // For a clip of 5 seconds, a cutAfter of 2 gives 2 and one of 8 gives 5, but a loop lasts the
    // full 8. A loop without cutAfter runs until it is stopped.
    double lasts = how.cutAfter > 0 && (how.loop || how.cutAfter < state.length) ? how.cutAfter : state.length;
    if (!how.loop || how.cutAfter > 0) EndAfter(state.over, how.delay + lasts).Forget();
    return voice;
}

void Sound::Music(const std::string& clip, double crossFade, double volume) {
    Player& player = Player::Get();
    // Music that plays already goes on from where it is and only changes its volume.
    if (clip == player.musicName && player.music.Playing()) return player.music.SetVolume(volume);
    player.music.Stop(crossFade);
    player.musicName = clip;
    // The old piece fades out over the same time in which the new one fades in. An empty name only
    // fades out.
    player.music = clip.empty() ? Voice() : Play(clip, {.volume = volume, .loop = true, .fade = crossFade});
}

double Sound::Length(const std::string& clip) {
    try {
        Path path = Player::Get().clips.Choose(clip);
        return path.empty() ? 0 : Player::Get().clips.Seconds(path, path != clip);
    } catch (const std::exception&) {
        return 0;
    }
}

void Sound::StopAll() {
    // The list is emptied before the first voice is stopped. Music goes too, since it is started
    // through Play.
    for (auto& state : std::exchange(Player::Get().voices, {})) {
        Voice voice;
        voice.state_ = state;
        voice.Stop();
    }
}

}  // namespace engine
