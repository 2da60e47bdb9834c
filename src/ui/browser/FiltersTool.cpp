#include "ui/browser/FiltersTool.h"

#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"

FiltersTool::FiltersTool(StylingCode place)
    : Tool(place, tr("Files"), "Filters Tool")
    , m_sorting(new ComboBox) {
    header->onOffSwitch->hide();
    header->resetButton->hide();

    bodyLayout->setSpacing(0);
    m_sorting->setMinimumHeight(24);
    bodyLayout->addWidget(m_sorting);
    bodyLayout->addSpacing(6);
    addGap(6);
    m_raster = addBox([](auto& filter) -> bool& { return filter.showRaster; });
    m_raw = addBox([](auto& filter) -> bool& { return filter.showRaw; });
    bodyLayout->addSpacing(4);
    addGap(8);
    bodyLayout->addWidget(makeSeparator());
    bodyLayout->addSpacing(4);
    addGap(2);
    for (std::size_t rating = 0; rating < m_ratings.size(); ++rating) {
        m_ratings[rating] = addBox([rating](auto& filter) -> bool& { return filter.ratingFilter[rating]; });
        if (rating > 0)
            setStarsIcon(m_ratings[rating], static_cast<int>(rating), 5, 10, 2);
    }

    m_sorting->setChoices(BrowserFoldersModel::sortModes);
    connect(m_sorting, &QComboBox::activated, this, [this] {
        UIStateService::instance().change(
            [this](UIState& ui) { ui.browser.sorting.mode = m_sorting->currentId(); });
    });
    subscriptions += UIStateService::instance().follow(
        [](const UIState& ui) { return ui.browser.sorting.mode; },
        [this](const std::string& mode) { m_sorting->setCurrentIndex(m_sorting->findId(mode)); });
    subscriptions += browserFoldersModel().statsChanged.subscribe([this](int) { showCounts(); });
    showCounts();
}

void FiltersTool::addGap(int height) {
    bodyLayout->addItem(new QSpacerItem(0, height, QSizePolicy::Minimum, QSizePolicy::Maximum));
}

QCheckBox* FiltersTool::addBox(const FilterPart& part) {
    addGap(10);
    auto* const box = new QCheckBox;
    box->setMinimumHeight(20);
    bodyLayout->addWidget(box);
    connect(box, &QCheckBox::clicked, this, [part](bool on) {
        UIStateService::instance().change([&](UIState& ui) { part(ui.browser.filter) = on; });
    });
    subscriptions += UIStateService::instance().follow(
        [part](const UIState& ui) {
            UIState::Browser::Filter filter = ui.browser.filter;
            return part(filter);
        },
        [box](bool on) { box->setChecked(on); });
    return box;
}

void FiltersTool::showCounts() {
    const FolderStats& stats = browserFoldersModel().stats;
    m_raster->setText(tr("JPG, TIFF, PNG (%1)").arg(stats.rasterCount));
    m_raw->setText(tr("Raw (%1)").arg(stats.rawCount));
    m_ratings[0]->setText(tr("No Rating (%1)").arg(stats.ratingCounts[0]));
    for (std::size_t rating = 1; rating < m_ratings.size(); ++rating)
        m_ratings[rating]->setText(QStringLiteral("(%1)").arg(stats.ratingCounts[rating]));
}
