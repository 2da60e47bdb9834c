#pragma once

#include "app/Sqlite.h"

/// Opens the catalog's database and completes its tables if they aren't there yet. Throws when that fails.
SqliteDatabase openCatalogDatabase(const std::string& path);
