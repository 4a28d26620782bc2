#include "model/program/editable_devices.h"

#include "files/text_file.h"
#include "model/configuration/sistema61.h"
#include "model/program/programa61.h"
#include "platform/boxes.h"
#include "platform/codepage.h"
#include "platform/folders.h"
#include "platform/paths.h"
#include "platform/prompts.h"
#include "platform/settings.h"

#include <QFile>
#include <QRegularExpression>

#include <algorithm>

/// Resources of a static library have to be asked for, and not from within a namespace.
static void loadDeliveredDevices() {
    Q_INIT_RESOURCE(devices);
}

namespace {

const QString endMarker = u"[[FIN_DISPOSITIVOS]]"_s;
constexpr QStringView opening = u"[[", closing = u"]]";

/// Behind the end marker, for whoever writes the next template.
const QString placeholders =
    u"\r\n;Argumentos [<ARGx>] ;Tipo_de_Archivos[<TIPx>] ;Etiquetas[<LBLx>]\r\n"
    ";Dato_Puertos [<PRTx>];Direccion_Puertos [<DDRx>]\r\n"_s;

/// Where the next title line begins. A comment within a device may speak of another one.
qsizetype findTitle(QStringView text, qsizetype from = 0) {
    qsizetype found = text.indexOf(opening, from);
    while (found >= 0) {
        const qsizetype lineStart = text.first(found).lastIndexOf(u'\n') + 1;
        if (text.sliced(lineStart, found - lineStart).trimmed().isEmpty())
            return found;
        found = text.indexOf(opening, found + opening.size());
    }
    return found;
}

qsizetype findEnd(QStringView text) {
    qsizetype title = findTitle(text);
    while (title >= 0 && !text.sliced(title).startsWith(endMarker))
        title = findTitle(text, title + opening.size());
    return title;
}

/// What a title line holds between its brackets.
QString nameIn(QStringView title) {
    const qsizetype end = title.indexOf(closing);
    return end < 0 ? QString() : title.first(end).sliced(opening.size()).toString();
}

/// The blank lines behind a device belong to its place.
QString codeOf(const QString &device) {
    return device.section(lineEnd, 1).trimmed();
}

/// The texts of all devices, title lines included.
QStringList devicesOf(const QString &text) {
    QStringList devices;
    for (qsizetype start = findTitle(text); start >= 0;) {
        const qsizetype next = findTitle(text, start + opening.size());
        const QString device = text.sliced(start, (next < 0 ? text.size() : next) - start);
        if (device.startsWith(endMarker))
            break;
        devices.append(device);
        start = next;
    }
    return devices;
}

/// What stands behind the end marker stays: it may be a device that was written in the wrong place.
void insertDevice(QString &devices, const QString &device) {
    QString ending = endMarker + lineEnd + placeholders;
    if (const qsizetype end = findEnd(devices); end >= 0) {
        ending = devices.sliced(end);
        devices.truncate(end);
    }
    for (const QString &part : {device, ending}) {
        if (!devices.endsWith(lineEnd))
            devices += lineEnd;
        devices += part;
    }
}

void insertMissing(QString &devices, const QString &others) {
    for (const QString &device : devicesOf(others))
        if (const QString name = trim(nameIn(device));
            !name.isEmpty() && findDevice(devices, name).isEmpty())
            insertDevice(devices, device);
}

/// A library as it comes, or came once, with the program.
QString deliveredDevices(const QString &which) {
    loadDeliveredDevices();
    QFile file(u":/devices/"_s + which);
    file.open(QFile::ReadOnly);
    return fromCodePage(file.readAll()).replace(u'\n', lineEnd);
}

/// The blank lines behind a device belong to its place, not to its text.
QString textWithoutEnd(const QString &devices, const QString &title) {
    QString text = findDevice(devices, title);
    while (text.endsWith(lineEnd))
        text.chop(lineEnd.size());
    return text;
}

/// The title lines of the first devices, which the configuration shows in two rows.
void publishNames(const QString &text, Sistema61 &sistema) {
    constexpr int published = 64;
    const QStringList devices = devicesOf(text);
    for (int i = 0; i < published; ++i)
        sistema.set(inRows({0, row::editableComponents}, i),
                    devices.value(i).section(lineEnd, 0, 0));
}

/// What the user can do with a library, in the order of the list. The devices follow.
enum Choice { UpdateLibrary, AddAll, SaveChanges, DropChanges, FirstDevice };

int chooseFrom(const QStringList &library, Prompts &prompts) {
    constexpr int longestList = 64;
    QStringList items{u"ACTUALIZAR LIBRERIA"_s, u"AGREGAR TODOS"_s, u"GUARDAR CAMBIOS"_s,
                      QString(8, u' ')};
    for (const QString &device : library.first(std::min<qsizetype>(library.size(), longestList)))
        items.append(nameIn(device));
    return prompts.pickFrom({.items = items, .client = ListBox::Client::Devices});
}

QString chooseLibrary(const Folders &folders, QSettings &settings, Prompts &prompts) {
    const QString key = u"Zelvatronic Variable_Devices"_s;
    const QString last = setting(settings, key, u"Zelvatronic"_s);
    const QString path =
        prompts.openFile({.filter = u"Dispositivos Editables (*.Zvq)|*.Zvq"_s,
                          .folder = isAbsolute(last) ? folderOf(last) : folders.path(u"Zvs"_s),
                          .name = fileNameOf(last)});
    if (path.isEmpty())
        return {};
    if (!path.endsWith(u".Zvq", Qt::CaseInsensitive)) { // a program would be written over
        prompts.message({.text = path + u" No Es una Librería de Dispositivos (*.Zvq)"_s,
                         .icon = Prompts::Icon::Exclamation});
        return {};
    }
    storeSetting(settings, key, path);
    return path;
}

/// Adds those that are missing, and names those that stay as they are although the others differ.
void addMissing(QString &devices, const QString &others, Prompts &prompts) {
    const QStringList differing = namesOfOtherDevices(devices, others);
    insertMissing(devices, others);
    if (!differing.isEmpty())
        prompts.message({.text = u"Ya Hay Otros Dispositivos con Estos Nombres, y No Cambiaron:\n"_s
                                 + differing.join(u'\n'),
                         .icon = Prompts::Icon::Exclamation});
}

/// A user who has put devices of his own into the delivered library keeps that file for good.
QString readLibrary(const QString &path, Prompts &prompts) {
    QString library = withLineEnds(Recuperacadena(path, prompts).value_or(QString()));
    renewDeliveredDevices(library);
    return library;
}

} // namespace

QString findDevice(const QString &devices, const QString &name) {
    return devicesNamed(devices, name).value(0);
}

QStringList devicesNamed(const QString &devices, const QString &name) {
    const QString wanted = trim(name.startsWith(opening) ? nameIn(name) : name);
    QStringList found = devicesOf(devices);
    found.removeIf(
        [&](const QString &device) { return wanted.isEmpty() || trim(nameIn(device)) != wanted; });
    return found;
}

QStringList namesOfOtherDevices(const QString &devices, const QString &others) {
    QStringList names;
    for (const QString &device : devicesOf(others))
        if (const QString own = findDevice(devices, nameIn(device));
            !own.isEmpty() && codeOf(own) != codeOf(device))
            names += u"[[%1]]"_s.arg(trim(nameIn(device)));
    return names;
}

QStringList namesOfOtherDevices(const QString &devices, const QString &others,
                                const QString &wanted) {
    QStringList names = namesOfOtherDevices(devices, others);
    names.removeIf([&](const QString &name) { return findDevice(wanted, name).isEmpty(); });
    return names;
}

QStringList namesInAssembly(const QString &assembly) {
    static const QRegularExpression item(uR"(<:(\(.+?\)|\[.+?\]|<.+?>|[^<>]+)>)"_s);
    QStringList names;
    for (const QRegularExpressionMatch &match : item.globalMatch(assembly))
        names += match.captured(1);
    return names;
}

QStringList namesInDevices(const QString &devices) {
    return namesInAssembly(devicesOf(devices).join(lineEnd));
}

void Dispositivosvariables(Programa61 &programa, Sistema61 &sistema, const Folders &folders,
                           Prompts &prompts) {
    QString &devices = programa.Devices;
    if (devices.isEmpty())
        devices = readLibrary(folders.path(u"Zvs/Zelvatronic.zvq"_s), prompts);
    if (!devices.contains(lineEnd + endMarker))
        devices += lineEnd + endMarker + lineEnd;
    publishNames(devices, sistema);
}

void renewDeliveredDevices(QString &devices) {
    static const QString former = deliveredDevices(u"former"_s),
                         present = deliveredDevices(u"present"_s);
    for (const QString &device : devicesOf(former)) {
        const QString own = textWithoutEnd(devices, device);
        if (!own.isEmpty() && own == textWithoutEnd(former, device))
            devices.replace(devices.indexOf(own), own.size(), textWithoutEnd(present, device));
    }
}

void Pegaeditables(Programa61 &programa, const QString &devices) {
    insertMissing(programa.Devices, devices);
    Actualizable(programa.marks, u"MEC");
}

bool Asignaeditables(Programa61 &programa, const QString &editedText, const Folders &folders,
                     QSettings &settings, Prompts &prompts) {
    const QString path = chooseLibrary(folders, settings, prompts);
    if (path.isEmpty())
        return false;
    QString library = readLibrary(path, prompts);
    if (library.isEmpty())
        return false;

    const QStringList devices = devicesOf(library);
    const int choice = chooseFrom(devices, prompts);
    if (choice < 0)
        return false;
    if (choice != DropChanges)
        programa.Devices = editedText;
    if (choice == UpdateLibrary) {
        addMissing(library, programa.Devices, prompts);
        saveTypedText(path, library, prompts);
    } else if (choice == AddAll) {
        addMissing(programa.Devices, library, prompts);
    } else if (choice >= FirstDevice) {
        addMissing(programa.Devices, devices.value(choice - FirstDevice), prompts);
    }
    Actualizable(programa.marks, u"MEC");
    return true;
}
