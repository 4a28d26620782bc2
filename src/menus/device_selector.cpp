#include "menus/device_selector.h"

#include "drawing/palette.h"
#include "workbench/workbench.h"

void Abreselector(Workbench &workbench) {
    using Item = Prompts::Item;
    const auto device = [&](QStringView text, int number) {
        return Item{text.toString(),
                    [&workbench, number] { Seleccionadispositivo(workbench, number); }};
    };
    const auto submenu = [](QStringView text, const QList<Item> &items) {
        return Item{.text = text.toString(), .items = items};
    };
    workbench.prompts.menu({
        submenu(u"Seleccionar una Operación",
                {
                    submenu(u"Mover Bits",
                            {
                                device(u"Bit Hacia Bit", 55),
                                device(u"Activar Bits", 64),
                                device(u"Desactivar Bits", 65),
                                device(u"Conmutar Bits", 66),
                            }),
                    submenu(u"Mover Datos",
                            {
                                device(u"Byte Hacia Byte", 82),
                                device(u"Constante Hacia Byte", 80),
                                device(u"Entero Hacia Entero", 83),
                                device(u"Constante Hacia Entero", 81),
                                device(u"Byte Hacia Entero", 85),
                                device(u"Arreglo Hacia Arreglo", 88),
                                device(u"Constante Hacia Arreglo", 84),
                            }),
                    submenu(u"Contar Tiempo",
                            {
                                device(u"Intervalo de Tiempo", 76),
                                device(u"Retardo al Trabajo", 68),
                                device(u"Retardo al Reposo", 70),
                                device(u"Generar Impulsos", 72),
                                device(u"Generar Pulsos", 74),
                            }),
                    submenu(u"Sumar",
                            {
                                device(u"Byte con Byte", 112),
                                device(u"Byte con Constante", 113),
                                device(u"Entero con Entero", 114),
                                device(u"Entero con constante", 115),
                            }),
                    submenu(u"Restar",
                            {
                                device(u"Byte de Byte", 116),
                                device(u"Constante de Byte", 117),
                                device(u"Byte de Constante", 120),
                                device(u"Entero de Entero", 118),
                                device(u"Constante de Entero", 119),
                                device(u"Entero de Constante", 121),
                            }),
                    submenu(u"Multiplicar",
                            {
                                device(u"Byte con Byte", 123),
                                device(u"Byte con Constante", 125),
                            }),
                    submenu(u"Dividir",
                            {
                                device(u"Entero entre Byte", 122),
                                device(u"Entero entre Constante", 124),
                                device(u"Constante entre Byte", 126),
                            }),
                    submenu(u"O Lógica",
                            {
                                device(u"Bit con Bit", 49),
                                device(u"Byte con Byte", 51),
                                device(u"Byte con Constante", 53),
                            }),
                    submenu(u"Y Lógica",
                            {
                                device(u"Bit con Bit", 48),
                                device(u"Byte con Byte", 50),
                                device(u"Byte con Constante", 52),
                            }),
                    submenu(u"Exclusión",
                            {
                                device(u"Bit con Bit", 54),
                                device(u"Byte con Byte", 56),
                                device(u"Byte con Constante", 58),
                            }),
                    submenu(u"Comparar Mayor Que",
                            {
                                device(u"Byte con Byte", 96),
                                device(u"Byte con Constante", 97),
                                device(u"Entero con Entero", 102),
                                device(u"Entero con Constante", 103),
                            }),
                    submenu(u"Comparar Menor que",
                            {
                                device(u"Byte con Byte", 98),
                                device(u"Byte con Constante", 99),
                                device(u"Entero con Entero", 104),
                                device(u"Entero con Constante", 105),
                            }),
                    submenu(u"Comparar Igual a",
                            {
                                device(u"Byte con Byte", 100),
                                device(u"Byte con Constante", 101),
                                device(u"Entero con Entero", 106),
                                device(u"Entero con Constante", 107),
                            }),
                    submenu(u"Leer una Tabla",
                            {
                                device(u"Leer Bytes", 90),
                                device(u"Leer Enteros", 91),
                            }),
                }),
        submenu(u"Seleccionar un Agrupador",
                {
                    submenu(u"Formar Grupo de Dispositivos",
                            {
                                device(u"Habilitar Grupo ( IF )", 33),
                                device(u"Habilitar Alternativo ( ELSE )", 35),
                                device(u"Cerrar Grupo  ( ENDIF )", 37),
                                device(u"Habilitar Con Lógica Y", 39),
                                device(u"Habilitar con Lógica O", 43),
                            }),
                    submenu(u"Llamar un Módulo",
                            {
                                device(u"Llamar una Rutina", 36),
                                device(u"Llamar una Secuencia", 32),
                                device(u"Avanzar en una Secuencia", 34),
                            }),
                    submenu(u"Repetir Grupo de Dispositivos",
                            {
                                device(u"Iniciar Repetición ( FOR )", 38),
                                device(u"Cerrar Repetición ( NEXT )", 44),
                                device(u"Finalizar anticipadamente ( EXIT FOR )", 42),
                            }),
                    device(u"Seleccionar Operación", 46),
                    device(u"Decrementar y Ejecutar", 47),
                }),
        submenu(u"Seleccionar un Periférico",
                {
                    submenu(u"Manejar Display",
                            {
                                device(u"Seleccionar Formato", 160),
                                device(u"Visualizar Bytes", 162),
                                device(u"Visualizar Enteros", 164),
                            }),
                    submenu(u"Manejar el Teclado",
                            {
                                device(u"Digitar Codigos", 174),
                                device(u"Digitar Valores", 175),
                            }),
                    submenu(u"Memoria Flash",
                            {
                                device(u"Borrar Memoria", 170),
                                device(u"Escribir en la Memoria", 171),
                            }),
                    submenu(u"Buses de Comunicación",
                            {
                                device(u"Leer Chips externos", 168),
                                device(u"Escribir en Chips Externos", 169),
                            }),
                    device(u"Otrros Periféricos", 172),
                }),
    });
}
