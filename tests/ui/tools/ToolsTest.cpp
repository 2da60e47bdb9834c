/*
 * Tests the editor's tool panels against a running editing manager: work on the controls must
 * change the edit settings, and changed settings must show in the controls. The fixture stacks the
 * panels in one visible column and counts the published changes. A test opens generated images,
 * finds controls by tool name and caption, operates them as a user would, then compares settings,
 * rendered pictures or shown values. Changes from elsewhere go through setState(), and the panels
 * have to take them in without writing back anything they were not asked to.
 */
#include "presets/CoreAssetsManager.h"
#include "presets/EffectProfiles.h"
#include "support/EngineTest.h"
#include "ui/dialogs/Dialogs.h"
#include "ui/kit/SliderTextInput.h"
#include "ui/tools/RawSettingsTool.h"
#include "ui/tools/ToolList.h"

#include <QApplication>
#include <QTest>
#include <QTimer>

using testing::ElementsAre;

namespace {
/// The editor's column with all panels open, and an editor.
class ToolsTest : public EngineTest {
protected:
    ToolsTest() {
        auto* const layout = new QVBoxLayout(&column);
        tools.push_back(new RawSettingsTool(StylingCode::Single));
        for (const ToolFactory& factory : filmTools())
            tools.push_back(factory.make(factory.place));
        // addWidget() makes each tool a child of column, which deletes it in the end; tools holds
        // plain pointers in the order of the column.
        for (Tool* const tool : tools)
            layout->addWidget(tool);
        column.setFixedWidth(250);
        // Without this no child would count as visible, and the checks with isVisible() could not
        // tell a shown slider from a hidden one.
        column.show();
        subscriptions += manager.subject_EditSettings.subscribe([this](const EditSettings&) { ++published; });
    }

    /// With every stage switched on.
    void open(const std::string& file) {
        manager.initiateEdit({file});
        switchAllOn();
    }
    void switchAllOn() {
        // A click toggles, so switches that are already on are left alone. A panel whose own
        // switch is hidden is passed over.
        for (Tool* const each : tools)
            if (QCheckBox* const onOff = each->header->onOffSwitch; !onOff->isHidden() && !onOff->isChecked())
                onOff->click();
    }
    /// As another part of the program changes it.
    void setState(const std::function<void(State&)>& change) { manager.changeState(change, false); }

    // The name has to match a tool in the column, since the search result is dereferenced
    // directly.
    Tool& tool(const std::string& name) { return **std::ranges::find(tools, name, &Tool::toolName); }
    /// The slider, list or check box of that name.
    template <class Control>
    Control& find(const std::string& toolName, const char* caption) {
        // Buttons carry their caption themselves. Other controls are known by the first label
        // inside them, so each candidate of such a type needs a label. The first match wins.
        for (auto* const control : tool(toolName).findChildren<Control*>()) {
            if constexpr (std::is_base_of_v<QAbstractButton, Control>) {
                if (control->text() == QLatin1String(caption))
                    return *control;
            } else if (control->template findChild<QLabel*>()->text() == QLatin1String(caption))
                return *control;
        }
        // Ends the test with the missing caption in the message, so callers can use the returned
        // reference without a check.
        throw std::runtime_error(std::string("no control ") + caption);
    }
    SliderTextInput& slider(const std::string& toolName, const char* caption) {
        return find<SliderTextInput>(toolName, caption);
    }
    ComboBox& list(const std::string& toolName, const char* caption) {
        return *find<NamedComboBox>(toolName, caption).comboBox;
    }
    // Clicks the track at a share of its width, leaving out 5 pixels at both ends. On a slider 210
    // wide, 0.5 gives x = 5 + 200 * 0.5 = 105. The position is cut to a whole pixel, so checks of
    // values between the ends need a tolerance.
    static void move(SliderTextInput& input, double share) {
        auto* const slider = input.findChild<Slider*>();
        EXPECT_TRUE(slider->isEnabled());
        QTest::mouseClick(slider, Qt::LeftButton, {},
                          QPoint(5 + static_cast<int>((slider->width() - 10) * share), 5));
    }
    // Takes the first slider that accepts input, as some are disabled depending on the other
    // settings of their panel.
    static SliderTextInput& usableSlider(Tool& tool) {
        for (auto* const input : tool.findChildren<SliderTextInput*>())
            if (input->findChild<Slider*>()->isEnabled())
                return *input;
        throw std::runtime_error("no usable slider");
    }
    // Qt sends activated for a choice by the user but not for setCurrentIndex(), so it is emitted
    // by hand. That also makes it arrive when the index was already the current one.
    static void choose(ComboBox& list, int index) {
        list.setCurrentIndex(index);
        Q_EMIT list.activated(index);
    }
    void reset(const std::string& toolName) { tool(toolName).header->resetButton->click(); }

    /// What all controls show.
    std::vector<std::string> values() {
        // Hidden controls are included, because findChildren() pays no attention to visibility.
        // The order follows tools and the widget tree, so two results can be compared element by
        // element.
        std::vector<std::string> all;
        for (Tool* const each : tools) {
            for (const auto* const slider : each->findChildren<SliderTextInput*>())
                all.push_back(std::to_string(slider->value()));
            for (const auto* const list : each->findChildren<ComboBox*>())
                all.push_back(list->currentId());
            for (const auto* const box : each->findChildren<QCheckBox*>())
                all.push_back(box->isChecked() ? "on" : "off");
        }
        return all;
    }

    QWidget column;
    std::vector<Tool*> tools;
    // Notifications about the edit settings so far. Opening an image adds to them, so tests note
    // the count just before the step they measure.
    int published = 0;
};
constexpr char source[] = "Source Tool", film[] = "Film Profiles Tool", developer[] = "Film Developer Tool",
               print[] = "Print Tool", grain[] = "Film Grain Tool", halation[] = "Halation Tool",
               bloom[] = "Bloom Tool", damage[] = "Film Damage Tool", overscan[] = "Overscan Tool",
               vignette[] = "Vignette Tool", raw[] = "RawSettingsTool";
} // namespace

/// Each panel changes one image, then the other one, and both stay as the user left them.
TEST_F(ToolsTest, EveryPanelWorksOnThePicture) {
    const std::string rawFile = makeRaw("walk.dng");
    const std::vector files{rawFile, makePhoto("walk.jpg")};
    manager.initiateEdit(files);
    const auto view = [&] {
        // Kept in a local because the order in which function arguments are evaluated is
        // unspecified: the pictures must be rendered before the controls are read.
        const Pictures shown = pictures();
        return std::pair(shown, values());
    };
    // Both are views of image 0 at first; the second is replaced once image 1 is current.
    std::array views{view(), view()};
    manager.switchToContext(1);
    views[1] = view();

    // views carries the expected result of each image from panel to panel, so a later panel that
    // disturbs an earlier one's settings fails the first comparison of a following round.
    for (Tool* const each : tools)
        for (const int image : {0, 1}) {
            if (each->toolName() == raw && image == 1)
                continue;
            SCOPED_TRACE(each->toolName() + (image == 0 ? ", RAW" : ", JPEG"));
            manager.switchToContext(image);
            EXPECT_EQ(view(), views[image]);
            QCheckBox* const onOff = each->header->onOffSwitch;
            // Their pictures differ from render to render.
            const bool chance = each->toolName() == grain;
            if (!chance) {
                // Switching on comes before the view is taken, so the one undo below has to take
                // back the slider move alone.
                if (!onOff->isHidden() && !onOff->isChecked())
                    onOff->click();
                views[image] = view();
                // The shares differ between the images, so a value that slips from one to the
                // other is noticed.
                move(usableSlider(*each), image == 0 ? 0.6 : 0.7);
            } else
                onOff->click();
            const auto changed = view();
            EXPECT_NE(changed.first, views[image].first);
            EXPECT_NE(changed.second, views[image].second);
            UndoHistory::instance().undo();
            EXPECT_EQ(view(), views[image]);
            // After the undo the grain is off again, so views[image] still holds and later renders
            // stay comparable. A redo would bring back pictures that differ each time.
            if (chance)
                continue;
            UndoHistory::instance().redo();
            EXPECT_EQ(view(), changed);
            views[image] = changed;
        }

    // From here on the views must come out of the stored edits, with the first file as the current
    // image again.
    manager.finalizeEdit(true);
    manager.initiateEdit(files);
    EXPECT_EQ(view(), views[0]);
    manager.switchToContext(1);
    EXPECT_EQ(view(), views[1]);
}

TEST_F(ToolsTest, EverySliderOfTheRawDevelopmentChangesIt) {
    const std::string file = makeRaw("sliders.dng");
    manager.initiateEdit({file});
    // This choice and the click on the next box have to leave all five sliders usable, as move()
    // expects each of them to be enabled.
    choose(list(raw, "White Balance"), 2);
    find<QCheckBox>(raw, "Auto Exposure").click();
    Pictures before = pictures();
    for (const char* const caption : {"Pre-Gain", "Preserve Highlights", "Temperature", "Tint", "Exposure"}) {
        SCOPED_TRACE(caption);
        move(slider(raw, caption), 0.8);
        const Pictures after = pictures();
        EXPECT_NE(after, before);
        // Each slider is measured against the picture its predecessor left, so one without effect
        // cannot hide behind an earlier change.
        before = after;
    }
    choose(list(raw, "White Balance"), 0);
    EXPECT_FALSE(slider(raw, "Tint").findChild<Slider*>()->isEnabled());
    reset(raw);
    EXPECT_EQ(settings().orv_raw, OrvRawSettings());
}

TEST_F(ToolsTest, PanelsWriteOnlyWhatTheyShow) {
    open(makePhoto("own.jpg"));
    const int opened = published;
    // Bound to the live settings: the checks below read through it after each move and rely on
    // seeing the new values.
    const State& state = settings().state;
    move(slider(developer, "Contrast Boost"), 0.7);
    move(slider(source, "Exposure Comp."), 0.9);
    EXPECT_NEAR(state.input.developer.contrast.value, 40, 2);
    EXPECT_NEAR(state.input.camera.exposure.compensation, 2.4, 0.1);
    move(slider("Color Head Tool", "Impact"), 0.5);
    move(slider(print, "Exposure"), 0.6);
    EXPECT_NEAR(state.print_options.color_head.blending.opacity.value, 50, 2);
    // Four moves, four notifications: a panel that reacts to its own change by writing again would
    // raise the count.
    EXPECT_EQ(published, opened + 4);

    setState([](State& s) { s.vignette_options.exposure = {1.5F, -8, 8, 0, 1}; });
    EXPECT_EQ(slider(vignette, "Exposure").value(), 1.5F);
    move(slider(vignette, "Size"), 0);
    // All five numbers are compared, not just the shown 1.5. Moving Size must not rewrite the
    // range stored with Exposure from the slider's own.
    EXPECT_EQ(state.vignette_options.exposure, (orvitone::states::RangedValue{1.5F, -8, 8, 0, 1}));
}

TEST_F(ToolsTest, WithoutAnImageNothingIsEdited) {
    // No edit is open here, yet the controls can still be operated; none of it may reach the
    // subscribers.
    switchAllOn();
    move(slider(vignette, "Size"), 0.2);
    choose(*tool(bloom).findChild<ComboBox*>(), 1);
    for (Tool* const each : tools)
        each->header->resetButton->click();
    EXPECT_EQ(published, 0);
}

TEST_F(ToolsTest, GangedFiltersMoveTogether) {
    open(makePhoto("gang.jpg"));
    constexpr char head[] = "Color Head Tool";
    move(slider(head, "Cyan - Red"), 0);
    find<QCheckBox>(head, "Gang").click();
    const auto& filters = settings().state.print_options.color_head;
    // Switching the gang on levels nothing by itself: cyan stays at -50 and yellow at 0 until a
    // filter is moved.
    EXPECT_EQ(filters.cyan.value, -50);
    EXPECT_EQ(filters.yellow.value, 0);
    const int before = published;
    move(slider(head, "Magenta - Green"), 1);
    // The filters take the same value, not the same step. Magenta goes from 0 to 50; a shared step
    // of 50 would have left cyan at 0.
    EXPECT_THAT((std::array{filters.yellow.value, filters.magenta.value, filters.cyan.value}),
                ElementsAre(50, 50, 50));
    // The three values have to arrive as one change.
    EXPECT_EQ(published, before + 1);
    EXPECT_TRUE(filters.enabled && settings().state.print_options.toning.enabled);
}

TEST_F(ToolsTest, EveryReadyMadeProfileStaysSelected) {
    open(makePhoto("profiles.jpg"));
    for (const char* const name : {grain, halation, bloom, damage}) {
        ComboBox& profiles = *tool(name).findChild<ComboBox*>();
        auto& impact = *tool(name).findChild<SliderTextInput*>();
        EXPECT_GT(profiles.count(), 3);
        // Entry 0 stands for the user's own settings and is tested after the loop.
        for (int i = 1; i < profiles.count(); ++i) {
            SCOPED_TRACE(std::string(name) + " " + profiles.itemText(i).toStdString());
            choose(profiles, i);
            EXPECT_TRUE(tool(name).header->onOffSwitch->isChecked());
            EXPECT_FALSE(impact.isVisible());
            // A change to something the panel does not show makes it read the state anew. It must
            // recognise the profile again from the values written.
            setState([](State& s) { s.input.wb.tint.value += 1; });
            EXPECT_EQ(profiles.currentIndex(), i);
            // Off and on again, and the panel has written all that its hidden controls hold.
            tool(name).header->onOffSwitch->click();
            tool(name).header->onOffSwitch->click();
            setState([](State& s) { s.input.wb.tint.value += 1; });
            EXPECT_EQ(profiles.currentIndex(), i);
        }
        const int before = published;
        // Going to entry 0 only uncovers the controls. The state still holds the values of the
        // last profile, so the panel must remember this choice and not jump back to that profile
        // at the next update.
        choose(profiles, 0);
        EXPECT_TRUE(impact.isVisible());
        EXPECT_EQ(published, before);
        setState([](State& s) { s.input.wb.tint.value = 0; });
        EXPECT_EQ(profiles.currentIndex(), 0);
    }
}

TEST_F(ToolsTest, TheHalationMaskCanAlwaysBeSwitchedOff) {
    open(makePhoto("mask.jpg"));
    setState([](State& s) {
        s.halation_options =
            ProfileRepository<orvitone::states::Halation>::instance().list()->profiles[0].profile;
        s.halation_options.mask_view.mode = true;
    });
    // The state equals a ready-made profile apart from the mask. click() has no effect on a
    // disabled button, so the box must stay usable with such a profile too.
    find<QCheckBox>(halation, "Mask Mode").click();
    EXPECT_FALSE(settings().state.halation_options.mask_view.mode);
}

TEST_F(ToolsTest, OldEditsKeepTheirDamage) {
    const std::string file = makePhoto("damage.jpg");
    EditSettings saved;
    saved.state = orvitone::makeDefaultState();
    auto& types = saved.state.film_damage.damage_types;
    // Makes an edit with one damage type fewer than the panel knows. It has to be stored before
    // initiateEdit(), which loads it.
    types.pop_back();
    types[0].amount.value = 77;
    types[1].amount.value = 9;
    ASSERT_TRUE(catalogInstance().saveEditState(catalogInstance().getOrCreateEntryId(file), saved));
    manager.initiateEdit({file});
    // Filling in the missing type must not count as a change by the user, so there is just the
    // notification for opening.
    EXPECT_EQ(published, 1);
    switchAllOn();
    std::vector<float> shown;
    for (auto* const input : tool(damage).findChildren<SliderTextInput*>())
        if (input->findChild<QLabel*>()->text() == QLatin1String("Amount"))
            shown.push_back(input->value());
    // 77 and 9 come from the stored edit; 4 is what the panel fills in for the missing type.
    // "Total Amount" is not collected, as the captions are compared whole.
    EXPECT_THAT(shown, ElementsAre(77, 9, 4));

    move(slider(damage, "Total Amount"), 1);
    const auto& now = settings().state.film_damage.damage_types;
    ASSERT_EQ(now.size(), 3U);
    EXPECT_EQ(now[0].amount.value, 77);
    EXPECT_TRUE(now[0].enabled);
    // The first write stores the added type as well, but disabled, so that the picture does not
    // gain damage it never had.
    EXPECT_FALSE(now[2].enabled);
}

TEST_F(ToolsTest, DamageLiesWhereItWasUntilItIsDrawnAnew) {
    manager.initiateEdit({makePhoto("places.jpg"), makePhoto("other places.jpg")});
    const auto seed = [this] { return settings().state.film_damage.seed; };
    // Neither a ready-made profile, a preset nor a reset may replace this seed, or the damage
    // would jump to other places.
    const auto own = seed();
    EXPECT_NE(own, 0U);
    ComboBox& profiles = *tool(damage).findChild<ComboBox*>();
    choose(profiles, 1);
    PresetEntry preset = filmPreset();
    preset.state.film_damage.enabled = true;
    manager.applyPresetState(preset);
    tool(damage).header->resetButton->click();
    EXPECT_EQ(seed(), own);

    for (auto* const button : tool(damage).findChildren<QPushButton*>())
        if (button->text() == QStringLiteral("Refresh"))
            button->click();
    EXPECT_NE(seed(), own);
    // This state carries the redrawn seed, so applying it must bring that seed along, unlike the
    // preset applied before.
    preset.state = settings().state; // as that of the last edits, which are the image's own
    UndoHistory::instance().undo();
    EXPECT_EQ(seed(), own);
    manager.applyPresetState(preset);
    EXPECT_EQ(seed(), preset.state.film_damage.seed);
    manager.switchToContext(1);
    // Images opened together still get seeds of their own.
    EXPECT_NE(seed(), own);
}

TEST_F(ToolsTest, FilmAndMediumThatAreNotInstalledStay) {
    open(makePhoto("missing.jpg"));
    setState([](State& s) {
        s.film.profile.id = "lost-film";
        s.print_options.print_media.profile.id = "lost-paper";
        s.grain_options.type = 7;
        s.expand.value.mode = 7;
    });
    // An id that no entry has leaves the list without a selection instead of falling back to some
    // other film.
    EXPECT_EQ(list(film, "Profile").currentIndex(), -1);
    EXPECT_EQ(list(print, "Profile").currentIndex(), -1);
    for (const char* const name : {film, print, grain, "Expand Tool"}) {
        // Off and on again makes each panel write its settings while its list cannot show the
        // stored value; that value must come through unchanged.
        tool(name).header->onOffSwitch->click();
        tool(name).header->onOffSwitch->click();
    }
    move(slider(film, "Push/Pull, Ev"), 1);
    const State& state = settings().state;
    EXPECT_EQ(state.film.profile.id, "lost-film");
    EXPECT_EQ(state.film.iso_index, 2);
    EXPECT_EQ(state.print_options.print_media.profile.id, "lost-paper");
    EXPECT_EQ(state.grain_options.type, 7);
    EXPECT_EQ(state.expand.value.mode, 7);
}

TEST_F(ToolsTest, AFilmIsChosenFromItsGroup) {
    open(makePhoto("film.jpg"));
    // A reference into the live settings, which is why the id is copied into chosen before the
    // reload.
    const std::string& id = settings().state.film.profile.id;
    ComboBox& types = list(film, "Film Type");
    ComboBox& films = list(film, "Profile");
    const int before = published;
    // Choosing a type only refills the film list. The edit keeps its film until one is picked
    // there.
    choose(types, 4);
    EXPECT_EQ(published, before);
    const std::string first = films.currentId();
    EXPECT_EQ(first, CoreAssetsManager::instance().profilesOfGroup("Black & White").at(0).id);
    choose(films, 1);
    EXPECT_EQ(id, films.currentId());

    const std::string chosen = id;
    CoreAssetsManager::instance().reload();
    EXPECT_EQ(films.currentId(), chosen);
    // The reload returns the type list to its first entry, while the film list must still show the
    // film in use.
    EXPECT_EQ(types.currentIndex(), 0);
    move(slider(film, "Push/Pull, Ev"), 1);
    // Takes back the push but keeps the film, which is a choice and not an adjustment.
    reset(film);
    EXPECT_EQ(id, chosen);
    EXPECT_EQ(settings().state.film.iso_index, 0);
}

TEST_F(ToolsTest, OnlyPrintProfilesHaveATargetWhite) {
    open(makePhoto("white.jpg"));
    ComboBox& media = list(print, "Profile");
    // The slider is looked up once, as choosing a medium enables or disables it in place.
    const auto* const white = slider(print, "Target White").findChild<Slider*>();
    for (const auto& medium : *orvitone::outputMediaList()) {
        choose(media, media.findId(medium.id));
        EXPECT_EQ(settings().state.print_options.print_media.profile.id, medium.id);
        EXPECT_EQ(white->isEnabled(), medium.allowsTargetWhite) << medium.id;
    }
}

TEST_F(ToolsTest, ColourProfilesAreForPicturesThatAreNotRaw) {
    const std::string rawFile = makeRaw("profile.dng");
    manager.initiateEdit({makePhoto("profile.jpg"), rawFile});
    // The image is rendered first; after that, list and settings have to name the same profile.
    pictures();
    ComboBox& profiles = list(source, "Color Profile");
    EXPECT_EQ(profiles.currentId(), settings().source.icc_profile);
    const Pictures before = pictures();
    choose(profiles, 2);
    EXPECT_EQ(settings().source.icc_profile, profiles.currentId());
    EXPECT_NE(pictures(), before);

    // One that is missing stays, and is told.
    manager.changeSettings(
        RASTER_SOURCE, [](EditSettings& edit) { edit.source = {"lost"}; }, false);
    pictures();
    EXPECT_EQ(profiles.currentId(), "lost");
    EXPECT_NE(renderer().profileFault(), "");
    // Picking the missing entry again must write "lost" back and not a substitute.
    choose(profiles, profiles.currentIndex());
    EXPECT_EQ(settings().source.icc_profile, "lost");
    choose(profiles, 0);
    pictures();
    EXPECT_EQ(renderer().profileFault(), "");
    // The entry for the missing profile exists only as long as the edit uses it.
    EXPECT_EQ(profiles.findId("lost"), -1);
    manager.switchToContext(1);
    EXPECT_FALSE(profiles.isEnabled());
    EXPECT_EQ(profiles.currentId(), "sRGB IEC61966-2.1");
}

TEST_F(ToolsTest, LongNamesDoNotWidenThePanels) {
    open(makePhoto("wide.jpg"));
    // 250 is the fixed width of the column. A panel that needs more would be cut off.
    for (const Tool* const each : tools)
        EXPECT_LE(each->minimumSizeHint().width(), 250) << each->toolName();
}

TEST_F(ToolsTest, LocksHoldForOneImage) {
    UIStateService::instance().setReady();
    manager.initiateEdit({makePhoto("lock 1.jpg"), makePhoto("lock 2.jpg")});
    for (const char* const name : {source, damage, overscan})
        tool(name).header->lockButton->click();
    const auto& flags = uiState().editor.tools;
    EXPECT_TRUE(flags.sourceLocked && flags.filmDamageLocked && flags.overscanLocked);
    // The locks were set for the first image, so the buttons must be released when another one
    // becomes current.
    manager.switchToContext(1);
    for (const char* const name : {source, damage, overscan})
        EXPECT_FALSE(tool(name).header->lockButton->isChecked());
}

TEST_F(ToolsTest, AResetKeepsWhatThePanelSays) {
    manager.initiateEdit({makePhoto("reset.jpg")});
    // A copy, unlike the reference taken after the resets, so it keeps the values from before the
    // changes.
    const auto before = settings().state;
    setState([](State& s) {
        s.vignette_options.enabled = s.expand.enabled = s.bloom_options.enabled = s.grain_options.enabled =
            true;
        s.vignette_options.position.coord = {1, 1};
        s.expand.clipping.low = 0.5F;
        s.bloom_options.basic_size = 99;
        s.grain_options.type = 1;
        s.grain_options.amount.value = 99;
        s.input.ca_reduction.enabled = true;
        s.print_options.print_media.iso_index = 1;
        s.film_damage.total_amount.value = 40;
    });
    // What a reset spares differs by panel: the vignette stays on, while expand and bloom go off
    // with their values restored. Grain keeps its type 1 and its switch, but its amount returns
    // from 99 to 20.
    for (Tool* const each : tools)
        each->header->resetButton->click();
    const State& state = settings().state;
    EXPECT_TRUE(state.vignette_options.enabled);
    EXPECT_EQ(state.vignette_options.position.coord[0], 0);
    EXPECT_FALSE(state.expand.enabled || state.bloom_options.enabled);
    EXPECT_EQ(state.expand.clipping.low, before.expand.clipping.low);
    EXPECT_EQ(state.bloom_options.basic_size, 1080);
    EXPECT_EQ(state.grain_options.type, 1);
    EXPECT_EQ(state.grain_options.amount.value, 20);
    EXPECT_TRUE(state.grain_options.enabled && state.input.ca_reduction.enabled);
    EXPECT_EQ(state.print_options.print_media.iso_index, 1);
    EXPECT_FALSE(state.film_damage.enabled);
    EXPECT_EQ(tool(damage).findChild<ComboBox*>()->currentId(), "");
}
