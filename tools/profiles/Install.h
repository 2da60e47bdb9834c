#pragma once

/// Makes all film, print and camera profiles and puts them into the user's stores, where they replace those
/// of an earlier run. A failure is thrown, and the store that it meets lists what it did before.
void installProfiles();
