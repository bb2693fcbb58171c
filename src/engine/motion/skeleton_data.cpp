#include "engine/motion/skeleton_data.h"

#include "engine/kernel/decode_budget.h"
#include "engine/kernel/resources.h"
#include "engine/motion/skeleton_reader.h"

namespace engine {
namespace {

SkeletonReader::Pictures GatherPictures(const SkeletonData::Files& files) {
    SkeletonReader::Pictures pictures;
    pictures.atlas = Atlas::Parse(files.atlas);
    std::vector<std::string> names;
    for (auto& picture : files.pictures)
        names.push_back(picture.name);
    for (std::size_t page = 0; page < pictures.atlas.pages.size(); ++page) {
        const auto file = pictures.atlas.FileOf(page, names);
        pictures.textures.push_back(file ? files.pictures[*file].texture : nullptr);
    }
    return pictures;
}

void BuildFigure(SkeletonData& to, const std::string& text, SkeletonReader::Pictures& pictures) {
    constexpr std::size_t kMaxText = 8 << 20;  // its numbers take ten times as much in memory
    try {
        if (text.size() > kMaxText) throw std::runtime_error("its text is too long");
        SkeletonReader(to, pictures).Read(Json::Parse(text));
    } catch (const std::exception& e) {
        SkeletonReader::MakeStill(to, pictures, e.what());
    }
}

}  // namespace

std::shared_ptr<const SkeletonData> SkeletonData::Build(const Files& files) {
    const DecodeBudget budget;
    auto made = std::make_shared<SkeletonData>();
    made->name = files.name;
    made->units = files.scale > 0 && files.scale < 1e4 ? files.scale * 100 : 1;
    SkeletonReader::Pictures pictures;
    try {
        pictures = GatherPictures(files);
    } catch (const std::exception& e) {
        for (auto& picture : files.pictures)
            pictures.textures.push_back(picture.texture);
        SkeletonReader::MakeStill(*made, pictures, e.what());
        return made;
    }
    BuildFigure(*made, files.skeleton, pictures);
    return made;
}

std::shared_ptr<const SkeletonData> SkeletonData::Named(const std::string& name) {
    static std::map<std::string, std::shared_ptr<const SkeletonData>> known;
    auto& found = known[name];
    if (found) return found;
    auto made = std::make_shared<SkeletonData>();
    made->name = name;
    SkeletonReader::Pictures pictures{.art = true};
    BuildFigure(*made, Resources::Text("skeletons/" + name + ".json"), pictures);
    if (!made->Problem().empty()) throw std::runtime_error("skeletons/" + name + ".json: " + made->Problem());
    found = made;
    return found;
}

std::vector<std::string> SkeletonData::Animations() const {
    std::vector<std::string> names;
    for (auto& animation : animations)
        names.push_back(animation.name);
    return names;
}

const SkeletonData::Animation* SkeletonData::Find(const std::string& animation) const {
    if (still_) return &animations.front();
    for (auto& known : animations)
        if (known.name == animation) return &known;
    return nullptr;
}

const SkeletonData::Attachment* SkeletonData::Find(const Skin* skin, int slot, const std::string& attachment) const {
    for (const Skin* place : {skin, skins.empty() ? nullptr : &skins.front()}) {
        if (!place) continue;
        if (auto found = place->attachments.find({slot, attachment}); found != place->attachments.end())
            return &found->second;
    }
    return nullptr;
}

double SkeletonData::Key::To(const Key& next, double time) const {
    if (way == Step || next.at <= at) return value;
    const double share = (time - at) / (next.at - at);
    if (way == Line) return value + (next.value - value) * share;
    auto onCurve = [](double a, double b, double c, double d, double t) {
        const double u = 1 - t;
        return u * u * u * a + 3 * u * u * t * b + 3 * u * t * t * c + t * t * t * d;
    };
    double low = 0, high = 1;  // where on the curve this time lies, by halving: its times only rise
    constexpr int kBisections = 20;
    for (int i = 0; i < kBisections; ++i) {
        const double middle = (low + high) / 2;
        const double reached =
            onCurve(at, std::clamp(first.x, at, next.at), std::clamp(second.x, at, next.at), next.at, middle);
        if (reached < time)
            low = middle;
        else
            high = middle;
    }
    return onCurve(value, first.y, second.y, next.value, low);
}

}  // namespace engine
