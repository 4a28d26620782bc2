#pragma once

#include "model/program/componentes62.h"

#include <QMap>
#include <QString>

/// A library section with these devices, each given by its fields, and fillers in between.
inline QString catalogueSection(const QMap<int, QString> &devices) {
    const int count = devices.isEmpty() ? 0 : devices.lastKey() + 1;
    QString section = u"[DISPOSITIVOS VIRTUALES]\r\n"_s;
    for (int device = 0; device < count; ++device) {
        QString fields = devices.value(device, u"_____FAVORITOS;EMPTY"_s);
        while (fields.count(u';') < Componentes62::fields)
            fields += u';';
        section += u"DV=("_s + fields + u"\r\n"_s;
    }
    return section;
}

/// Devices as a library has them: a condition, a comparison whose result another block can go on
/// from, one that ends its line, one that goes on from another block, and the first of a program.
inline QString smallCatalogueSection() {
    return catalogueSection({
        {33, u"_L___CONDICIONALES;JPBANNNN_;43;c800IB21;0BE;1AS;;;;;02;A2;;;;;[VERDADERO];IF"_s},
        {34, u"hO___CONDICIONALES;CEMMNNNN_;43;c800YB21;0ME;1MQ;;;;;02;A2;;;;;[BASICO]"_s},
        {48, u"_A___LOGICA;ANBBBNNN_;83;E100&F23;0BE;1BE;2BS;;;;02;06;A2;;;;[VERDADERO];[[ BIT ]];"
             u"[[ TMPB ]]"_s},
        {96, u"_I___COMPARACION;GTFFBNNN_;83;E400MF23;0FE;1FE;2BS;;;;02;06;A2;;;;[[ DATO ]];"
             u"[[ TMPF ]];[[ BIT ]];;;;_COMPARACION de byte mayor que byte 000"_s},
        {112, u"HP_5_ARITMETICA;ADFFFNNN_;83;EA04+427;0FE;1FE;2FS;;;;02;06;A2;;;;[[ DATO ]];1;"
              u"[[ TMPF ]];;;;_SUMA 000"_s},
        {161, u"hO___PERIFERICOS;MEAXNNNN_;43;c500;0AI;1XQ;;;;;02;A2;;;;;;[NO_DEV]"_s},
        {98, u"_I___COMPARACION;LTPFBNNN_;83;E400NF23;0PE;1FE;2BS;;;;02;06;A2"_s},
    });
}

inline Componentes62 smallCatalogue() {
    Componentes62 componentes;
    componentes.Cargarreglo(smallCatalogueSection());
    return componentes;
}
