/*
 * Provides the help for value, cell and sheet inspection with English written as full sentences,
 * mostly starting with "Returns". Its keys, argument notes and Russian strings match those of
 * `information`; the difference lies in the English half of the pairs. Each function name leads to
 * a tuple of Russian, English and, for a few functions, notes by argument name. Because the two
 * objects are separate literals that share no constants, an edit to one never reaches the other.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * The three error tests divide the cases between them, and their texts must keep that distinction:
 * for #N/A, ISNA and ISERROR give TRUE but ISERR gives FALSE, while for a division by zero ISERR
 * and ISERROR give TRUE and ISNA gives FALSE. The notes on optional arguments name different
 * fallbacks: CELL uses the formula's own cell, SHEET the formula's sheet, and SHEETS the whole
 * workbook. Copying one note to another function would therefore state the wrong default.
 */
export const informationHelp: HelpTexts = {
  CELL: [
    "Сведения о ячейке: адрес, формат, ширина.",
    "Returns information about a cell, such as its address, format or width.",
    {
      info: [
        'Что узнать: "address", "row", "col", "format", "width".',
        'The type of information: "address", "row", "col", "format", "width".',
      ],
      reference: ["Ячейка. Без неё — та, где стоит формула.", "A cell; the formula’s own if omitted."],
    },
  ],
  "ERROR.TYPE": [
    "Номер ошибки или #Н/Д, если ошибки нет.",
    "Returns the number of an error type, or #N/A if there is no error.",
  ],
  INFO: [
    "Сведения о программе и компьютере.",
    "Returns information about the program and the operating environment.",
    {
      info: ['Что узнать: "numfile", "recalc", "release".', 'The type of information: "numfile", "recalc", "release".'],
    },
  ],
  ISBLANK: ["ИСТИНА, если ячейка пуста.", "Returns TRUE if a cell is empty."],
  ISERR: ["ИСТИНА для любой ошибки, кроме #Н/Д.", "Returns TRUE for any error except #N/A."],
  ISERROR: ["ИСТИНА для любой ошибки.", "Returns TRUE for any error."],
  ISEVEN: ["ИСТИНА, если число чётное.", "Returns TRUE if a number is even."],
  ISFORMULA: ["ИСТИНА, если в ячейке формула.", "Returns TRUE if a cell contains a formula."],
  ISLOGICAL: ["ИСТИНА для логического значения.", "Returns TRUE for the logical values TRUE and FALSE."],
  ISNA: ["ИСТИНА для ошибки #Н/Д.", "Returns TRUE for the error #N/A."],
  ISNONTEXT: ["ИСТИНА для всего, кроме текста.", "Returns TRUE for any value that is not text."],
  ISNUMBER: ["ИСТИНА для числа или даты.", "Returns TRUE for a number or a date."],
  ISODD: ["ИСТИНА, если число нечётное.", "Returns TRUE if a number is odd."],
  ISREF: ["ИСТИНА для ссылки на ячейки.", "Returns TRUE for a reference."],
  ISTEXT: ["ИСТИНА для текста.", "Returns TRUE for text."],
  N: ["Значение как число. Текст становится нулём.", "Converts a value to a number. Text becomes 0."],
  NA: ["Ошибка #Н/Д: «нет данных».", "Returns the error #N/A, which means that a value is not available."],
  SHEET: [
    "Номер листа.",
    "Returns the number of a sheet.",
    {
      value: [
        "Имя листа или ячейка на нём. Без него — лист формулы.",
        "The name of a sheet, or a reference to it; the formula’s own sheet if omitted.",
      ],
    },
  ],
  SHEETS: [
    "Число листов.",
    "Returns the number of sheets.",
    {
      reference: [
        "Ссылка на несколько листов. Без неё — вся книга.",
        "A reference to several sheets; the whole workbook if omitted.",
      ],
    },
  ],
  TYPE: [
    "Вид значения: 1 — число, 2 — текст, 4 — логическое, 16 — ошибка, 64 — массив.",
    "Returns the type of a value: 1 number, 2 text, 4 logical value, 16 error, 64 array.",
  ],
};
