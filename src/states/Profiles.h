#pragma once

#include "film/ProfileStorage.h"
#include "states/State.h"

#include <memory>
#include <string>
#include <vector>

namespace orvitone {

inline constexpr const char* defaultFilmProfileId = "adox-color-implosion-100";
inline constexpr const char* printPaperProfileId = "kodak:endura-glossy:paper";

/// The stores of the profiles that the user has installed.
platform::film::ProfileStorage& filmProfileStorage();
platform::print::ProfileStorage& printProfileStorage();

/// What a film can be printed on.
struct OutputMediaLut {
    std::string id;
    std::string caption;
    std::string local_path; ///< empty for the built-in media, which need no file
    bool allowsTargetWhite = false;
};
using OutputMedia = std::vector<OutputMediaLut>;

OutputMedia outputMediaBuiltinList();

/// Print profiles stand before the last row, the paper.
void addPrintProfileRow(OutputMedia& media, const platform::ProfileDescriptor& profile);

/// The program's one list, which any thread may read while another one replaces it.
std::shared_ptr<const OutputMedia> outputMediaList();
void setOutputMediaList(OutputMedia media);

/// Brings a state's references to film and print medium up to date with the stores. They need only their ids.
void refreshProfiles(State& state);

/// The processing state from which the edit of an image starts: everything built, nothing switched on.
State makeDefaultState();

} // namespace orvitone
