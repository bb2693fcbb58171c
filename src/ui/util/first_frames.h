#pragma once
#include "engine/kernel/task.h"
#include "engine/kernel/template.h"

/// What keeps a large scene's first frames short: pictures are read and drawn once, and then kept.
namespace ui {

/// Reads the pictures of a template, one a frame, before anybody waits for them.
engine::Task<> LoadPictures(std::string template_name);

/// Shows its parts one a frame, in this order, so that no frame draws them all for the first time.
class AppearInTurn final : public engine::Component {
public:
    static const engine::TypeOf<AppearInTurn> type;
    bool Done() const { return shown_ > parts.size(); }  // the last one has been drawn too
    void OnCreate() override;
    void OnFrame(double) override;

private:
    std::vector<engine::Ref<engine::Node>> parts;
    std::size_t shown_ = 0;
};

}  // namespace ui
