#pragma once

#include <string>

/// Replaces a damaged catalog database by a new one that has all rows which can still be read. The damaged
/// one is kept beside it, with ".bad" at the end of its name. Throws and leaves everything as it was when
/// that fails, also because another process has the database open. Nobody may begin to open it meanwhile.
void renewCatalogDatabase(const std::string& path);
