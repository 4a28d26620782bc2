#include "project/documentation.h"

#include "platform/text.h"

namespace {

const QString documentationHeader =
    u"[<************    DOCUMENTACION_DEL_PROYECTO_PARA_MICROCONTROLADORES_FREESCALE"
    u"    ************>]"_s;
const QString documentationEnd = u"[[FIN_DEL_DOCUMENTO]]"_s;
const QString nextSection = u"[["_s;

const QString developers = u"EQUIPO DESARROLLADOR"_s;
const QString requirement = u"REQUERIMIENTO_BASICO"_s;
const QString components = u"LOS COMPONENTES"_s;
const QString fastTask = u"PRETAREA RÁPIDA"_s;

/// What a section holds before the user has written in it.
QString newBody(const QString &name) {
    const QString margin(50, u' ');
    const QString room = lineEnd.repeated(4);
    if (name == developers)
        return margin + u"NOMBRE DE LA APLICACION, AUTOR & E_MAIL"_s + room;
    if (name == requirement)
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
    return RichText(documentationHeader + lineEnd                                //
                    + sectionTitle(developers) + lineEnd + newBody(developers)   //
                    + sectionTitle(requirement) + lineEnd + newBody(requirement) //
                    + sectionTitle(components) + lineEnd + lineEnd               //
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
    documentation.insert(0, sectionTitle(developers) + lineEnd);
    titleNextPart(documentation, requirement);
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

QString usageGuide(const RichText &documentation) {
    constexpr qsizetype headingText = 89; // its last words begin further ahead
    const qsizetype headingLength = newBody(requirement).size();
    const QString section = Extraecomentarios(documentation, sectionTitle(requirement)).text();
    if (section.size() <= headingLength)
        return {};
    // The author may have used up some of the empty lines below the heading.
    for (qsizetype position = headingLength; position >= headingText; --position)
        if (section[position] < u' ')
            return section.sliced(position + 1);
    return section;
}

RichText Extraecomentarios(const RichText &documentation, const QString &title) {
    const qsizetype start = documentation.find(title);
    if (start <= 0) {
        for (const QString &name : {developers, requirement})
            if (title == sectionTitle(name))
                return RichText(newBody(name));
        return RichText(newBody({}));
    }
    const QString titleEnd = u"]]"_s + lineEnd;
    const qsizetype behindTitle = documentation.find(titleEnd, start);
    const qsizetype body = behindTitle > start ? behindTitle + titleEnd.size() : start + 2;
    const qsizetype end = documentation.find(nextSection, body);
    return documentation.mid(body, end < 0 ? -1 : end - body);
}

void storeSection(RichText &documentation, const QString &title, RichText body) {
    for (qsizetype at = body.find(nextSection); at >= 0; at = body.find(nextSection, at))
        body.insert(at + 1, u" "_s);
    body.insert(0, title + lineEnd);

    repairDocumentation(documentation);
    qsizetype start = documentation.find(title);
    const qsizetype end = start < 0 ? -1 : documentation.find(nextSection, start + title.size());
    if (end < 0)
        start = documentation.find(lineEnd + documentationEnd) + lineEnd.size();
    else
        documentation.remove(start, end - start);
    if (!body.text().endsWith(lineEnd))
        body.insert(body.length(), lineEnd);
    documentation.insert(start, body);
}
