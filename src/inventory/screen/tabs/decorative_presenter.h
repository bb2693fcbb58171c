#pragma once
#include "inventory/screen/tabs/swapping_presenter.h"

namespace inventory {

/// One pin for each sort of decorative items.
class DecorativePresenter final : public SwappingPresenter<Decorative> {
public:
    using SwappingPresenter::SwappingPresenter;

    engine::Task<> Initialize() override;
    engine::Task<> Save() override;

private:
    void RememberPins();

    std::vector<SelectionEntry> saved_;  // what the server has for each pin; a selection stays with its place
};

}  // namespace inventory
