#pragma once

#include <QString>
#include <string>
#include <vector>

/// An entry of a selection box: what settings hold, and what the user reads.
struct Choice {
    std::string id;
    QString text;

    bool operator==(const Choice&) const = default;
};
using Choices = std::vector<Choice>;
