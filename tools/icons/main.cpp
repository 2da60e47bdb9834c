// Paints every icon, control image and cursor of the application, and writes the style sheet rules of its
// buttons:
//
//     icons <folder with the style sheets> <output folder>

#include "Buttons.h"
#include "Pictures.h"

#include <QDir>
#include <QFile>
#include <QRegularExpression>
#include <QTextStream>
#include <stdexcept>

namespace {
struct Named {
    State state;
    const char* name;
    const char* selector;
};
// The order carries over to the style sheet. A pressed button is usually hovered as well, and
// between equally specific rules the later one wins, so Pressed has to follow Hover.
constexpr Named states[] = {{State::Normal, "Normal", ""},
                            {State::Hover, "Hover", ":hover"},
                            {State::Pressed, "Pressed", ":pressed"},
                            {State::Disabled, "Disabled", ":disabled"}};

QString readText(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text))
        throw std::runtime_error("cannot read " + path.toStdString());
    return QString::fromUtf8(file.readAll());
}

// Replaces an existing file. The flush forces buffered text out while the result can still be
// checked; the closing in the destructor reports nothing.
void writeText(const QString& path, const QString& text) {
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly | QIODevice::Text) || file.write(text.toUtf8()) < 0 || !file.flush())
        throw std::runtime_error("cannot write " + path.toStdString());
}

// The callable keeps references to the palette, the button and the face, so all three must outlive
// the picture. Buttons from buttons() do, a temporary would not. The name built here has to match
// the address that rule() writes.
void addFace(std::vector<Picture>& all, const Palette& palette, const Button& button, const Face& face) {
    for (const auto& [state, name, selector] : states)
        if (state != State::Disabled || button.canBeDisabled)
            all.push_back({QStringLiteral("buttons/") + QLatin1String(face.image) + QLatin1String(name),
                           button.size, 2, [&palette, &button, &face, state = state](QPainter& p) {
                               paintFace(p, palette, button.size, face, state);
                           }});
}

bool staysPressed(const Button& button) {
    // Compares the text, since two equal literals need not share one address. The null check comes
    // first because most buttons have no checked face.
    return button.checked.image && QLatin1String(button.checked.image) == QLatin1String(button.face.image);
}

std::vector<Picture> allPictures(const Palette& palette) {
    std::vector<Picture> all = controlPictures(palette);
    for (const Button& button : buttons()) {
        addFace(all, palette, button, button.face);
        // A checked face that names the same image again is left out, or its files would be
        // painted over those of the first face.
        if (button.checked.image && !staysPressed(button))
            addFace(all, palette, button, button.checked);
    }
    return all;
}

// Adds the pseudo-states to each selector before joining them, since a suffix after the comma list
// would apply to the last one only. For the undo button under the mouse this gives
// IconButton[iconId="undoButton"]:hover with :/buttons/btnUndoHover.png.
QString rule(const Button& button, const char* checked, const char* state, const Face& face,
             const char* image) {
    QStringList selectors;
    for (const QString& selector : button.selectors)
        selectors << selector + QLatin1String(checked) + QLatin1String(state);
    return QStringLiteral("%1 { background-image: url(:/buttons/%2%3.png); }\n")
        .arg(selectors.join(QStringLiteral(", ")), QLatin1String(face.image), QLatin1String(image));
}

QString buttonRules() {
    QString rules;
    for (const Button& button : buttons()) {
        const auto add = [&](const Face& face, const char* checked) {
            for (const auto& [state, name, selector] : states)
                if (state != State::Disabled || button.canBeDisabled)
                    rules += rule(button, checked, selector, face, name);
        };
        add(button.face, "");
        // This single rule follows those for :hover and :pressed and is as specific as they are,
        // so the Pressed image stays in place while a checked button is hovered.
        if (staysPressed(button))
            rules += rule(button, ":checked", "", button.face, "Pressed");
        else if (button.checked.image)
            add(button.checked, ":checked");
    }
    return rules;
}

/// Writes the image at each of its scales and returns the names of the files.
QStringList write(const Picture& picture, const QDir& folder) {
    QStringList files;
    for (int scale = 1; scale <= picture.scales; ++scale) {
        QImage image(picture.size * scale, picture.size * scale, QImage::Format_ARGB32_Premultiplied);
        // Has to precede the painter: at scale 2 a picture of 22 has 44 real pixels, and the ratio
        // lets the painting code go on counting in 22 units.
        image.setDevicePixelRatio(scale);
        // A new QImage holds undefined pixels until it is filled.
        image.fill(Qt::transparent);
        QPainter painter(&image);
        painter.setRenderHint(QPainter::Antialiasing);
        picture.paint(painter);
        painter.end();

        const QString suffix = scale == 1 ? QString() : QStringLiteral("@%1x").arg(scale);
        files << picture.name + suffix + QStringLiteral(".png");
        const QString path = folder.filePath(files.last());
        // Picture names contain folders, such as buttons/videoplayer, which save() would not
        // create.
        folder.mkpath(QFileInfo(path).path());
        if (!image.save(path))
            throw std::runtime_error("cannot write " + path.toStdString());
    }
    return files;
}

void run(const QDir& sheets, const QDir& output) {
    // The pictures refer to this palette while they are painted in the loop below, so it has to
    // live through it.
    const Palette palette(readText(sheets.filePath(QStringLiteral("_tokens.qss"))));
    const QString iconSheet = QStringLiteral("_icons.qss");
    QStringList files = {iconSheet};
    for (const Picture& picture : allPictures(palette))
        files << write(picture, output);
    // The sheet's own rules come last, so that they can correct single buttons.
    writeText(output.filePath(iconSheet), buttonRules() + readText(sheets.filePath(iconSheet)));

    // The names are relative to the output folder, where icons.qrc lies too. As the resource has
    // no prefix, buttons/btnUndoHover.png is found under :/buttons/, as the rules expect.
    QString list;
    for (const QString& file : files)
        list += QStringLiteral("<file>%1</file>\n").arg(file);
    writeText(output.filePath(QStringLiteral("icons.qrc")),
              QStringLiteral("<RCC><qresource>\n%1</qresource></RCC>\n").arg(list));
}
} // namespace

// Picks up lines such as "_var_Accent = rgb(10, 20, 30)" and stores the colour under "Accent".
// Text in any other form is passed over, and a token defined twice keeps its last value.
Palette::Palette(const QString& tokens) {
    static const QRegularExpression line(
        QStringLiteral(R"(_var_(\w+)\s*=\s*rgb\((\d+),\s*(\d+),\s*(\d+)\))"));
    for (auto it = line.globalMatch(tokens); it.hasNext();) {
        const auto match = it.next();
        m_colours[match.captured(1)] =
            QColor(match.captured(2).toInt(), match.captured(3).toInt(), match.captured(4).toInt());
    }
}

// An unknown token ends the run with its name in the message, rather than yielding an invalid
// colour, which coloursOf uses to mean "no tile".
QColor Palette::operator[](const char* token) const {
    const auto colour = m_colours.find(QLatin1String(token));
    if (colour == m_colours.end())
        throw std::runtime_error(std::string("unknown colour token ") + token);
    return *colour;
}

// Errors from reading, painting and writing all arrive here as exceptions and give exit code 1, so
// a build can stop on them. Images written before the error stay in the output folder.
int main(int argc, char* argv[]) {
    try {
        if (argc != 3)
            throw std::runtime_error("usage: icons <folder with the style sheets> <output folder>");
        run(QDir(QString::fromLocal8Bit(argv[1])), QDir(QString::fromLocal8Bit(argv[2])));
        return 0;
    } catch (const std::exception& error) {
        QTextStream(stderr) << "icons: " << error.what() << "\n";
        return 1;
    }
}
