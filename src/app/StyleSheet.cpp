/*
 * Joins the QSS resources into one text, puts values in place of the variables and keeps the
 * result for appStyleSheet. loadQss runs this whole path; applyQssVariables does the substitution
 * and touches no kept text. The last two functions act on a single widget.
 */
#include "app/StyleSheet.h"

#include <QDebug>
#include <QFile>
#include <QMap>
#include <QRegularExpression>
#include <QStyle>
#include <algorithm>

namespace {
QString styleSheet;

QMap<QString, QString> variablesOf(const QString& block) {
    // A value runs to the end of its line, and a repeated name keeps its last value.
    static const QRegularExpression definition(QStringLiteral(R"((_var_\w+)\s*=\s*([^\n]+))"));
    QMap<QString, QString> variables;
    for (auto it = definition.globalMatch(block); it.hasNext();) {
        const auto match = it.next();
        variables[match.captured(1)] = match.captured(2).trimmed();
    }
    return variables;
}
} // namespace

void loadQss() {
    QString qss;
    // The order counts: of equally specific rules the later one wins.
    for (const char* name : {"tokens", "base", "tools", "lists", "scrollbars", "icons", "misc"}) {
        const QString path = QStringLiteral(":/_%1.qss").arg(QLatin1String(name));
        QFile file(path);
        if (file.open(QIODevice::ReadOnly | QIODevice::Text))
            qss += QString::fromUtf8(file.readAll()) + QLatin1Char('\n');
        else
            qDebug().noquote() << "Failed to load QSS:" << path;
    }
    styleSheet = applyQssVariables(qss);
}

const QString& appStyleSheet() {
    return styleSheet;
}

QString applyQssVariables(const QString& qss) {
    static const QRegularExpression section(
        QStringLiteral(R"(VARIABLES_BEGIN\s*([\s\S]*?)\s*VARIABLES_END)"));
    const auto match = section.match(qss);
    if (!match.hasMatch()) {
        qDebug() << "No VARIABLES_BEGIN/END section found in QSS";
        return qss;
    }
    const QMap<QString, QString> variables = variablesOf(match.captured(1));
    QStringList names = variables.keys();
    // A value may name another variable, if that one's name is shorter.
    std::stable_sort(names.begin(), names.end(),
                     [](const QString& a, const QString& b) { return a.size() > b.size(); });

    // Longer names go first: _var_border becomes "1px solid _var_red", and a later pass replaces
    // _var_red. The word boundaries keep _var_red from matching inside _var_red_dark.
    QString result = qss;
    for (const QString& name : names)
        result.replace(QRegularExpression(QStringLiteral("\\b%1\\b").arg(name)), variables[name]);
    return result;
}

void repolish(QWidget* widget) {
    widget->style()->unpolish(widget);
    widget->style()->polish(widget);
    widget->update();
}

void setWidgetClass(QWidget* widget, const QString& className, const QString& ownStyleSheet) {
    // Set first, so that the styling which setStyleSheet brings about sees the new class.
    widget->setProperty("class", className);
    widget->setStyleSheet(ownStyleSheet);
}
