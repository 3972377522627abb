/*
 * Supplies short Russian and English descriptions of the functions that inspect a value, a cell, a
 * sheet or the program itself. Each entry is a tuple with Russian first, English second and
 * optional argument notes third, and the notes repeat that language order. The English is phrased
 * as a description of the result, such as "TRUE if", while `informationHelp` covers the same
 * functions with the same Russian text and fuller English sentences. A change in meaning therefore
 * has to be made in both objects to keep them in agreement.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * "ERROR.TYPE" is quoted because a dot can't appear in a bare property name. The option words for
 * `info` stay in English in both languages, as they are values to type, whereas error names and
 * logical values are localized: #Н/Д beside #N/A. Those notes use single quotes so that the double
 * quotes inside need no escaping. TYPE's codes are not consecutive, so a text gives 2 but an error
 * gives 16.
 */
export const information: HelpTexts = {
  CELL: [
    "Сведения о ячейке: адрес, формат, ширина.",
    "Something about a cell: its address, format or width.",
    {
      info: [
        'Что узнать: "address", "row", "col", "format", "width".',
        'What to find out: "address", "row", "col", "format", "width".',
      ],
      reference: ["Ячейка. Без неё — та, где стоит формула.", "A cell; that of the formula if left out."],
    },
  ],
  "ERROR.TYPE": ["Номер ошибки или #Н/Д, если ошибки нет.", "The number of an error, or #N/A if there is none."],
  INFO: [
    "Сведения о программе и компьютере.",
    "Something about the program and the computer.",
    { info: ['Что узнать: "numfile", "recalc", "release".', 'What to find out: "numfile", "recalc", "release".'] },
  ],
  ISBLANK: ["ИСТИНА, если ячейка пуста.", "TRUE if a cell is empty."],
  ISERR: ["ИСТИНА для любой ошибки, кроме #Н/Д.", "TRUE for any error but #N/A."],
  ISERROR: ["ИСТИНА для любой ошибки.", "TRUE for any error."],
  ISEVEN: ["ИСТИНА, если число чётное.", "TRUE if a number is even."],
  ISFORMULA: ["ИСТИНА, если в ячейке формула.", "TRUE if a cell has a formula."],
  ISLOGICAL: ["ИСТИНА для логического значения.", "TRUE for TRUE and FALSE."],
  ISNA: ["ИСТИНА для ошибки #Н/Д.", "TRUE for the error #N/A."],
  ISNONTEXT: ["ИСТИНА для всего, кроме текста.", "TRUE for anything but text."],
  ISNUMBER: ["ИСТИНА для числа или даты.", "TRUE for a number or a date."],
  ISODD: ["ИСТИНА, если число нечётное.", "TRUE if a number is odd."],
  ISREF: ["ИСТИНА для ссылки на ячейки.", "TRUE for a reference to cells."],
  ISTEXT: ["ИСТИНА для текста.", "TRUE for text."],
  N: ["Значение как число. Текст становится нулём.", "A value as a number. Text becomes zero."],
  NA: ["Ошибка #Н/Д: «нет данных».", "The error #N/A, for what isn’t available."],
  SHEET: [
    "Номер листа.",
    "The number of a sheet.",
    {
      value: [
        "Имя листа или ячейка на нём. Без него — лист формулы.",
        "The name of a sheet, or a cell on it; the formula’s own if left out.",
      ],
    },
  ],
  SHEETS: [
    "Число листов.",
    "The number of sheets.",
    {
      reference: [
        "Ссылка на несколько листов. Без неё — вся книга.",
        "A reference across sheets; the whole workbook if left out.",
      ],
    },
  ],
  TYPE: [
    "Вид значения: 1 — число, 2 — текст, 4 — логическое, 16 — ошибка, 64 — массив.",
    "The kind of a value: 1 number, 2 text, 4 TRUE or FALSE, 16 error, 64 array.",
  ],
};
