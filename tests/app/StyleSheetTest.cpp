/*
 * Checks the replacing of variables in style sheet text, first on a small sample and then on the
 * application's real style sheet, where no variable may remain and each image named must exist
 * among the resources.
 */
#include "app/StyleSheet.h"

#include <QFile>
#include <QRegularExpression>
#include <gtest/gtest.h>

namespace {
// Returns the first capture group of each match in order of appearance, so the pattern needs a
// group.
QStringList wordsOf(const QString& text, const char* pattern) {
    QStringList words;
    for (auto it = QRegularExpression(QLatin1String(pattern)).globalMatch(text); it.hasNext();)
        words << it.next().captured(1);
    return words;
}
} // namespace

TEST(StyleSheet, ReplacesWholeNamesOnly) {
    // One name is the beginning of the other, so replacing plain text would turn _var_PanelHeader
    // into redHeader. The line without an equals sign is skipped, and a value may contain a
    // comment's opening.
    const QString variables = QStringLiteral("/* VARIABLES_BEGIN\n"
                                             "_var_Panel = red\n"
                                             "noise\n"
                                             "_var_PanelHeader = blue /* dark\n"
                                             "VARIABLES_END */");
    const QString result =
        applyQssVariables(variables + QStringLiteral("a: _var_Panel; b: _var_PanelHeader; c: _var_Other;"));
    EXPECT_TRUE(result.endsWith(QStringLiteral("a: red; b: blue /* dark; c: _var_Other;")))
        << result.toStdString();
    // Without a block of variables the text comes back unchanged.
    EXPECT_EQ(applyQssVariables(QStringLiteral("a: _var_Panel;")), QStringLiteral("a: _var_Panel;"));
}

TEST(StyleSheet, NamesOnlyWhatExists) {
    loadQss();
    const QStringList images = wordsOf(appStyleSheet(), R"(url\((:/[^)]+)\))");
    // If the pattern found nothing, the loop below would pass without checking an image.
    EXPECT_GT(images.size(), 100);
    for (const QString& image : images)
        EXPECT_TRUE(QFile::exists(image)) << image.toStdString();
    EXPECT_EQ(wordsOf(appStyleSheet(), R"((_var_\w+))"), QStringList());
}
