#pragma once
#include "engine/kernel/task.h"
#include "engine/kernel/template.h"

/// Keeps a large scene's first frames short. Loading and drawing a picture is slow only the first time.
namespace ui {

/// Decodes the pictures of a template on another thread, and keeps them until it is built.
void PreparePicturesOf(const std::string& templateName);
/// Preloads the pictures of a template, one a frame. What nothing shows may be forgotten again.
engine::Task<> LoadPictures(std::string templateName);

/// Shows its parts one a frame, in this order, so that no frame draws them all for the first time.
class AppearInTurn final : public engine::Component {
public:
    static const engine::TypeOf<AppearInTurn> type;
    bool Done() const { return shown_ > parts.size(); }  // the last one has been drawn too
    void OnCreate() override;
    void OnFrame(double) override;

private:
    std::vector<engine::Ref<engine::Node>> parts;
    int partsPerFrame = 1;
    std::size_t shown_ = 0;
};

}  // namespace ui
