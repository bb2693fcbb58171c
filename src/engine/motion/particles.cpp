/*
 * Turns an effect's description into many short-lived pictures and draws them each frame. Effects
 * are parsed once by name and shared; Play looks up one sprite for each look and spawns the burst.
 * From then on OnFrame cuts the elapsed time into small steps, moves the particles, drops those at
 * the end of their lives and lets Emit add new ones. Draw changes nothing: growth, fading, sway
 * and flutter are worked out from a particle's age. Once emission has stopped and the last
 * particle is gone, `over` is raised.
 */
#include "engine/motion/particles.h"

#include <cairo.h>

#include <random>

#include "engine/kernel/resources.h"

namespace engine {

const TypeOf<Particles> Particles::type{
    "Engine.Particles",
    {Base<Graphic>(), Field("effect", &Particles::effect), Field("auto_play", &Particles::auto_play),
     Field("loop", &Particles::loop), Field("real_time", &Particles::real_time),
     Field("destroy_when_over", &Particles::destroy_when_over), Operation("Play", &Particles::Play),
     Operation("StopEmitting", &Particles::StopEmitting)}};

void JsonForm<Span>::Read(const Json& from, Span& to) {
    to = from.IsNumber() ? Span{from.Number(), from.Number()} : Span{from[0].Number(), from[1].Number()};
}
Json JsonForm<Span>::Write(const Span& from) { return Json::Array({from.from, from.to}); }

std::shared_ptr<const Effect> Effect::Parse(const Json& json) {
    auto effect = std::make_shared<Effect>(FromJson<Effect>(json));
    // Written back, an effect shows which members it has, so a misspelt one in the file is
    // reported instead of ignored.
    const Json known = ToJson(*effect);
    for (auto& [member, value] : json.Members())
        if (!known.Has(member)) throw std::runtime_error("effects know no '" + member + "'");
    for (auto& color : effect->colors)
        effect->tints.push_back(Color::Parse(color));
    if (effect->tints.empty()) effect->tints.push_back(kWhite);
    auto wrong = [](auto& keys) {
        return keys.empty() || std::any_of(keys.begin(), keys.end(), [](auto& key) { return key.size() != 2; });
    };
    if (effect->looks.empty() || effect->place.size() != 4 || wrong(effect->grow) || wrong(effect->fade))
        throw std::runtime_error("an effect needs looks, four shares as its place, and pairs in 'grow' and 'fade'");
    return effect;
}

std::shared_ptr<const Effect> Effect::Named(const std::string& name) {
    static std::map<std::string, std::shared_ptr<const Effect>> known;
    // The entry exists before the file is read; when that throws, it stays null and the next call
    // tries again.
    auto& effect = known[name];
    if (effect) return effect;
    const std::string path = "effects/" + name + ".json";
    try {
        effect = Parse(Json::Parse(Resources::Text(path)));
        return effect;
    } catch (const JsonError& e) {
        throw std::runtime_error(path + ": " + e.what());
    }
}

namespace {

constexpr std::size_t kMaxParticles = 600;  // at one time
constexpr double kLookSize = 64;            // shapes are rastered in this size
constexpr double kMaxStepSeconds = 0.05;

double RandomUnit() {
    static std::minstd_rand random;
    return std::uniform_real_distribution(0.0, 1.0)(random);
}

// Straight lines between the keys, which must come in order; outside them the nearest value holds.
// With [[0, 0], [0.5, 1]] a share of 0.25 gives 0 + 1 * 0.25 / 0.5 = 0.5, and 0.8 gives 1.
double AlongLife(const std::vector<std::vector<double>>& keys, double share) {
    auto next = std::find_if(keys.begin(), keys.end(), [&](auto& key) { return key[0] > share; });
    if (next == keys.begin()) return keys.front()[1];
    auto& key = *(next - 1);
    return next == keys.end() ? key[1] : key[1] + ((*next)[1] - key[1]) * (share - key[0]) / ((*next)[0] - key[0]);
}

void DrawLook(Painter& painter, const std::string& look, const Area& area, Color color) {
    if (look == "square") return painter.Fill(area, color);
    const bool soft = look == "glow";
    painter.Cached(soft ? "particle glow" : "particle disc", area, 0,
                   [&](cairo_t* cairo) {
                       const double r = area.w / 2;
                       auto* fill = cairo_pattern_create_radial(r, r, 0, r, r, r);
                       cairo_pattern_add_color_stop_rgba(fill, 0, 1, 1, 1, 1);
                       if (soft) cairo_pattern_add_color_stop_rgba(fill, 0.4, 1, 1, 1, 0.45);
                       cairo_pattern_add_color_stop_rgba(fill, soft ? 1 : 0.9, 1, 1, 1, soft ? 0 : 1);
                       cairo_pattern_add_color_stop_rgba(fill, 1, 1, 1, 1, 0);
                       cairo_set_source(cairo, fill);
                       cairo_paint(cairo);
                       cairo_pattern_destroy(fill);
                   },
                   {.tint = color});
}

}  // namespace

void Particles::OnEnable() {
    if (auto_play && effect) Play();
}

void Particles::Play() {
    if (!effect) throw std::runtime_error("node '" + GetNode().Path() + "': particles without an effect");
    sprites_.clear();
    // In the order of the looks, because a particle's `look` is an index into both lists. An empty
    // sprite tells Draw to use DrawLook.
    for (auto& look : effect->looks)
        sprites_.push_back(look == "square" || look == "disc" || look == "glow" ? Sprite() : Sprite::Named(look));
    emitting_ = true;
    clock_ = Clock();
    time_ = pending_ = 0;
    for (int i = 0; i < effect->burst; ++i)
        Spawn(0);
}

void Particles::StopEmitting() { emitting_ = false; }

void Particles::Clear() {
    emitting_ = false;
    particles_.clear();
    reach_ = {};
}

// At the limit a particle is dropped, not put off. `age` is how long ago within the current step
// it appeared, and Move carries it on by that time.
void Particles::Spawn(double age) {
    if (particles_.size() >= kMaxParticles) return;
    const Effect& e = *effect;
    const Area area = GetNode().rect.Local();
    Particle made;
    made.at = {area.x + area.w * Span{e.place[0], e.place[2]}.At(RandomUnit()),
               area.y + area.h * Span{e.place[1], e.place[3]}.At(RandomUnit())};
    made.speed = Affine::Turn(e.direction.At(RandomUnit())) * Vec2{e.speed.At(RandomUnit()), 0};
    made.life = std::max(0.01, e.life.At(RandomUnit()));
    made.size = e.size.At(RandomUnit());
    made.turn = e.turn.At(RandomUnit());
    made.spin = e.spin.At(RandomUnit());
    made.phase = RandomUnit();
    // Rounding can make the random number reach 1, and the index would then lie one past the end.
    made.color = e.tints[std::min(std::size_t(RandomUnit() * double(e.tints.size())), e.tints.size() - 1)];
    made.look = std::min(int(RandomUnit() * double(e.looks.size())), int(e.looks.size()) - 1);
    Move(made, age);
    particles_.push_back(made);
}

void Particles::Move(Particle& p, double seconds) const {
    p.age += seconds;
    // A power of the time makes the loss independent of the step: with a drag of 0.5, half the
    // speed is left after one second and a quarter after two.
    p.speed = p.speed * std::pow(1 - std::clamp(effect->drag, 0.0, 0.99), seconds);
    p.speed.y -= effect->gravity * seconds;
    p.at += p.speed * seconds;
    p.turn += p.spin * seconds;
}

void Particles::Emit(double seconds) {
    const bool endless = loop || effect->loop;
    time_ += seconds;
    // Only the time before the effect's end counts. With `seconds` 1 and a rate of 100, a step of
    // 0.05 that begins at 0.98 counts as 0.02 and adds 2 particles. What is left below 1 waits for
    // later steps, so low rates work too.
    pending_ +=
        effect->rate * (endless ? seconds : std::min(seconds, std::max(0.0, effect->seconds - (time_ - seconds))));
    for (; pending_ >= 1; --pending_)
        Spawn(seconds * RandomUnit());
    if (time_ < effect->seconds) return;
    if (!endless) return StopEmitting();
    // An endless effect without a length has no rounds: it emits on, its burst is not repeated,
    // and there is no division by 0.
    if (effect->seconds <= 0) return;
    time_ = std::fmod(time_, effect->seconds);
    for (int i = 0; i < effect->burst; ++i)
        Spawn(0);
}

void Particles::OnFrame(double) {
    double left = std::min(Clock() - std::exchange(clock_, Clock()), 1.0);
    if (!emitting_ && particles_.empty()) return;
    while (left > 0) {
        const double step = std::min(left, kMaxStepSeconds);
        left -= step;
        // Those in flight move first, since Spawn already gives new ones their time within this
        // step. The dead leave before Emit, which makes room under the limit.
        for (auto& particle : particles_)
            Move(particle, step);
        std::erase_if(particles_, [](auto& particle) { return particle.age >= particle.life; });
        if (emitting_) Emit(step);
    }
    Vec2 low{1e9, 1e9}, high{-1e9, -1e9};
    for (auto& p : particles_) {
        const double r = p.size + effect->sway;
        low = {std::min(low.x, p.at.x - r), std::min(low.y, p.at.y - r)};
        high = {std::max(high.x, p.at.x + r), std::max(high.y, p.at.y + r)};
    }
    reach_ = particles_.empty() ? Area() : Area{low.x, low.y, high.x - low.x, high.y - low.y};
    if (emitting_ || !particles_.empty()) return;
    // Comes once for each run, as later frames return early above. A listener may call Play, so
    // `emitting_` is tested again before the node is destroyed.
    over.Raise();
    if (destroy_when_over && !emitting_) GetNode().Destroy();
}

void Particles::Draw(Painter& painter) {
    for (auto& p : particles_) {
        const double share = p.age / p.life, size = p.size * AlongLife(effect->grow, share);
        const Color tint = (color * p.color).WithAlpha(color.a * p.color.a * AlongLife(effect->fade, share));
        if (size <= 0 || tint.a <= 0) continue;
        const double side = std::sin((p.age * 0.6 + p.phase) * 2 * M_PI) * effect->sway;
        const double over = effect->flutter > 0 ? std::cos((p.age * effect->flutter + p.phase) * 2 * M_PI) : 1;
        if (std::abs(over) < 0.05) continue;  // seen from its edge
        painter.Save();
        // Applied from right to left: scale, turn, move. A size of 32 gives a factor of 32 / 64 =
        // 0.5, and a negative `over` shows the picture mirrored.
        painter.Transform(Affine::Move({p.at.x + side, p.at.y}) * Affine::Turn(p.turn) *
                          Affine::Scale(Vec2{1, over} * (size / kLookSize)));
        const Area area{-kLookSize / 2, -kLookSize / 2, kLookSize, kLookSize};
        const auto look = std::size_t(p.look);
        if (sprites_[look])
            painter.Picture(sprites_[look], area, {.tint = tint, .keep_aspect = true});
        else
            DrawLook(painter, effect->looks[look], area, tint);
        painter.Restore();
    }
}

}  // namespace engine
