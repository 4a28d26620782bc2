#include "model/configuration/captions.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

TEST(Captions, StandBesideTheCellsTheyName) {
    Sistema61 sistema;
    sistema.Variables(33, 9, u"of another chip"_s);
    fillFixedCaptions(sistema);
    const struct {
        int cell, category;
        QStringView caption;
    } cases[] = {
        {1, 1, u"PARAMETRO DE CONFIGURACION DEL HARDWARE"},
        {2, 1, u"MICROCONTROLADOR UTILIZADO  / LONGITUD DE PAGINAS FLASH"},
        {36, 1, u"AJUSTE DE FRECUENCIA / "},
        {6, 2, u"PREFIJO REGISTRO ESTADOS  /  FORMATO  ( I, R, S, C )! ~"},
        {14, 3, u" !---"},
        {1, 6, u""},
        {33, 9, u""},
        {33, 11, u"31"},
        {1, 12, u" !$$$$$$$$"},
        {2, 12, u"0"},
        {28, 12, u" !$$$$$$$$"},
        {36, 12, u"7"},
        {2, 16, u"PLANT_00 / 32"},
        {33, 16, u"PLANT_31 / 63"},
        {17, 17, u"ENTRA [ 15 ]"},
        {18, 17, u"SALIDA [ 0 ]"},
        {21, 21, u"ENSAMBLADOR SELECCIONADO  /  OPCIONES ENSAMBLE"},
        {3, 24, u"MODULO FUNCIONAL NUMERO [  1  ]   /  [  33  ]"},
        {33, 25, u"FORZAR RETARDO AL PROGRAMAR ( Simula USB )"},
        {2, 26, u"Long"},
        {3, 26, u"00"},
        {34, 26, u"31"},
        {11, 27, u"TAREA [ 9 ]"},
    };
    for (const auto &c : cases)
        EXPECT_EQ(sistema.Variables(c.cell, c.category), c.caption) << c.category;
}

} // namespace
