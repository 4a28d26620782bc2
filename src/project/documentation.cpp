#include "project/documentation.h"

#include "platform/text.h"

namespace {

const QString documentationHeader =
    u"[<************    DOCUMENTACION_DEL_PROYECTO_PARA_MICROCONTROLADORES_FREESCALE"
    u"    ************>]"_s;
const QString documentationEnd = u"[[FIN_DEL_DOCUMENTO]]"_s;
const QString nextSection = u"[["_s;

const QString fastTask = u"PRETAREA RÁPIDA"_s;

/// What a section holds before the user has written in it.
QString newBody(const QString &name) {
    const QString margin(50, u' ');
    const QString room = lineEnd.repeated(4);
    if (name == section::developers)
        return margin + u"NOMBRE DE LA APLICACION, AUTOR & E_MAIL"_s + room;
    if (name == section::requirement)
        return margin + u"DEFINICION DEL PRODUCTO Y SUS CARACTERISTICAS"_s + room;
    return room;
}

/// Turns the next line of asterisks into a section title, or adds the title at the end.
void titleNextPart(RichText &documentation, const QString &name) {
    const QString asterisks(30, u'*');
    const QString title = lineEnd + sectionTitle(name) + lineEnd;
    const qsizetype from = documentation.find(lineEnd + asterisks);
    const qsizetype last = from > 0 ? documentation.find(asterisks + lineEnd, from) : -1;
    if (last < 0) {
        documentation.insert(documentation.length(), title);
        return;
    }
    documentation.remove(from, last + asterisks.size() + lineEnd.size() - from);
    documentation.insert(from, title);
}

} // namespace

RichText defaultDocumentation() {
    return RichText(documentationHeader + lineEnd                                                //
                    + sectionTitle(section::developers) + lineEnd + newBody(section::developers) //
                    + sectionTitle(section::requirement) + lineEnd
                    + newBody(section::requirement)                         //
                    + sectionTitle(section::components) + lineEnd + lineEnd //
                    + sectionTitle(fastTask) + lineEnd + lineEnd.repeated(3) + documentationEnd);
}

void convertDocumentation(RichText &documentation) {
    const QString separator = QString(30, u'*') + lineEnd;
    for (int part = 0; part < 2; ++part) {
        const qsizetype end = documentation.find(separator);
        if (end <= 0)
            break;
        documentation.remove(0, end + separator.size());
    }
    documentation.insert(0, sectionTitle(section::developers) + lineEnd);
    titleNextPart(documentation, section::requirement);
    titleNextPart(documentation, fastTask);
}

void repairDocumentation(RichText &documentation) {
    if (documentation.find(documentationHeader) < 0)
        documentation.insert(0, documentationHeader + lineEnd);
    if (documentation.find(lineEnd + documentationEnd) < 0)
        documentation.insert(documentation.length(), lineEnd + documentationEnd);
}

QString sectionTitle(const QString &name) {
    return u"[[DOCUMENTACION de "_s + trim(name) + u"]]"_s;
}

QString Obtienetitulo(const QString &windowTitle) {
    constexpr int numberLength = 4; // "193=Preconfigura"
    const bool numbered = mid(windowTitle, numberLength, 1) == u"=";
    return sectionTitle(upper(numbered ? windowTitle.sliced(numberLength) : windowTitle));
}

QString usageGuide(const RichText &documentation) {
    constexpr qsizetype headingText = 89; // its last words begin further ahead
    const qsizetype headingLength = newBody(section::requirement).size();
    const QString body =
        Extraecomentarios(documentation, sectionTitle(section::requirement)).text();
    if (body.size() <= headingLength)
        return {};
    // The author may have used up some of the empty lines below the heading.
    for (qsizetype position = headingLength; position >= headingText; --position)
        if (body[position] < u' ')
            return body.sliced(position + 1);
    return body;
}

RichText Extraecomentarios(const RichText &documentation, const QString &title) {
    const qsizetype start = documentation.find(title);
    if (start <= 0) {
        for (const QString &name : {section::developers, section::requirement})
            if (title == sectionTitle(name))
                return RichText(newBody(name));
        return RichText(newBody({}));
    }
    qsizetype body = start + title.size();
    if (QStringView(documentation.text()).sliced(body).startsWith(lineEnd))
        body += lineEnd.size();
    const qsizetype end = documentation.find(nextSection, body);
    return documentation.mid(body, end < 0 ? -1 : end - body);
}

void storeSection(RichText &documentation, const QString &title, RichText body) {
    for (qsizetype at = body.find(nextSection); at >= 0; at = body.find(nextSection, at))
        body.insert(at + 1, u" "_s);
    body.insert(0, RichText(title + lineEnd));

    const qsizetype start = documentation.find(title);
    const qsizetype next = start > 0 ? documentation.find(nextSection, start + title.size())
                                     : documentation.find(documentationEnd);
    const qsizetype end = next > 0 ? next : documentation.length();
    if (next <= 0)
        documentation.insert(end, RichText(documentationEnd));
    const qsizetype place = start > 0 ? start : end;
    documentation.remove(place, end - place);
    documentation.insert(place, body);
}

void retitleSection(RichText &documentation, const QString &title, const QString &newTitle) {
    const qsizetype start = documentation.find(title);
    if (start <= 0 || documentation.find(newTitle) >= 0)
        return;
    documentation.insert(start + title.size(), newTitle);
    documentation.remove(start, title.size());
}

RichText headedRequirement(const RichText &documentation) {
    RichText body = Extraecomentarios(documentation, sectionTitle(section::requirement));
    const QString heading = newBody(section::requirement);
    if (body.length() >= heading.indexOf(lineEnd))
        return body;
    if (heading.contains(body.text().trimmed()))
        return RichText(heading);
    body.insert(0, RichText(heading));
    return body;
}
