/*
 * Lets an effect's whole Record in State be set from a list of profiles or by hand. On a refresh,
 * matchingProfile looks for the profile that fits the current record; without one the panel falls
 * back to Custom and shows the controls. A choice in the list goes through choose, which writes
 * the profile with apply inside an edit and then refreshes the panel. The custom flag links the
 * two: while it is set, refresh looks for no match.
 */
#pragma once

#include "app/Log.h"
#include "presets/EffectProfiles.h"
#include "ui/tools/EditTool.h"

/// A panel of an effect with ready-made profiles. The first entry of their list, "Custom", shows the effect's
/// own controls, which the panel adds.
template <class Record>
class ProfileTool : public EditTool {
protected:
    using Profile = ProfileItem<Record>;

    ProfileTool(StylingCode place, const QString& title, std::string name, Record orvitone::State::*record,
                const char* missing)
        : EditTool(place, title, std::move(name))
        , m_record(record)
        , m_list(new ComboBox) {
        // Custom has the empty id, by which choose knows it, so profiles without an id are left
        // out. It also comes first, which is why refresh selects index 0 for it.
        Choices choices{{{}, tr("Custom")}};
        if (const auto& profiles = ProfileRepository<Record>::instance().list()) {
            for (const Profile& profile : profiles->profiles)
                if (!profile.id.empty() && !profile.name.empty())
                    choices.push_back({profile.id, QString::fromStdString(profile.name)});
        } else
            Logger::log(LogLevel::Error, LogCategory::Tools, missing, profiles.error().message());
        m_list->setChoices(choices);
        bodyLayout->addWidget(m_list);
        m_controls = addGroup();
        // Sent when the user picks an entry, not when refresh sets the index, so showing an image
        // starts no edit.
        connect(m_list, &ComboBox::activated, this, [this] { choose(m_list->currentId()); });
    }

    void refresh(EditSettings& settings) override {
        EditTool::refresh(settings);
        // In Custom the controls stay visible even if their values happen to equal those of a
        // profile.
        const Profile* const profile = custom ? nullptr : matchingProfile(settings.state.*m_record);
        custom = !profile;
        m_list->setCurrentIndex(profile ? m_list->findId(profile->id) : 0);
        m_controls->setVisible(custom);
    }

    void reset(EditSettings& settings, EditSettings& defaults) override {
        // The default profile replaces the record directly, without apply. Without one, or if the
        // profiles could not be loaded, the base class resets.
        if (const Profile* const profile = defaultProfile())
            settings.state.*m_record = profile->profile;
        else
            EditTool::reset(settings, defaults);
    }

    /// Null when the effect's settings are the user's own.
    virtual const Profile* matchingProfile(const Record& record) const {
        const auto& profiles = ProfileRepository<Record>::instance().list();
        return profiles ? profiles->findByProfile(record) : nullptr;
    }

    /// What a reset applies; null for most effects.
    static const Profile* defaultProfile() {
        const auto& profiles = ProfileRepository<Record>::instance().list();
        return profiles ? profiles->findById(profiles->default_id) : nullptr;
    }

    // An override must leave a record that matchingProfile recognises, or the refresh after the
    // choice turns the panel to Custom.
    virtual void apply(Record& record, const Profile& profile) { record = profile.profile; }

    /// Stays on for the next images, until the user chooses a profile.
    bool custom = false;

private:
    void choose(const std::string& id) {
        custom = id.empty();
        m_controls->setVisible(custom);
        if (custom)
            return;
        const Profile* const profile = ProfileRepository<Record>::instance().list()->findById(id);
        edit([&](EditSettings& settings) { apply(settings.state.*m_record, *profile); });
        refreshFromCurrent();
    }

    Record orvitone::State::*const m_record;
    ComboBox* const m_list;
    QWidget* m_controls;
};
