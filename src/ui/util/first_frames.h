#pragma once
#include "engine/kernel/task.h"
#include "engine/kernel/template.h"

/// Keeps a large scene's first frames short. Loading and drawing a picture is slow only the first time.
namespace ui {

/// Preloads the pictures of a template, and more by name, one a frame.
engine::Task<> LoadPictures(std::string templateName, std::vector<std::string> more = {});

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
