/*
 * Documents the functions that find, pick, reshape or address cells, in Russian and English. The
 * object is static data keyed by function name; an entry has its two summaries and, if needed, a
 * third element with notes for single arguments. Most of those notes settle what a user can't
 * guess from the argument's name: where counting starts, what a negative number or zero means, and
 * which default applies. Similar functions repeat similar notes as separate literals, such as
 * `reference` in ROW and COLUMN or `rows` in TAKE and DROP, so a correction to one has to be
 * carried over to its counterpart by hand. {XLOOKUP} in the LOOKUP summary keeps its braces in
 * both languages.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * Signs and bases differ between entries. With 5 rows and `rows` at −2, TAKE keeps the last two
 * and DROP leaves the first three, but in OFFSET −2 means two rows up. VLOOKUP counts `column`
 * within the table, so 3 in B2:D9 means D, and INDEX reads 0 as a whole row or column. MATCH for
 * 25 in 10, 20, 30 with type 1 gives 2, the place of 20; type −1 needs descending data, so 30, 20,
 * 10 gives 1. FILTER's advice to multiply works because TRUE and FALSE act as 1 and 0, making one
 * failed condition zero the product.
 */
export const lookup: HelpTexts = {
  ADDRESS: ["Адрес ячейки, текстом.", "The address of a cell, as text."],
  AREAS: ["Число отдельных диапазонов в ссылке.", "How many separate ranges a reference has."],
  CHOOSE: [
    "Значение из списка по его номеру.",
    "The value with a number in a list.",
    { index: ["Которое значение взять, считая с 1.", "Which value to take, from 1."] },
  ],
  CHOOSECOLS: [
    "Выбранные столбцы таблицы.",
    "Some columns of a table.",
    { column: ["Номера столбцов. Отрицательные — с конца.", "The numbers of columns; from the end if negative."] },
  ],
  CHOOSEROWS: [
    "Выбранные строки таблицы.",
    "Some rows of a table.",
    { row: ["Номера строк. Отрицательные — с конца.", "The numbers of rows; from the end if negative."] },
  ],
  COLUMN: [
    "Номер столбца ячейки.",
    "The number of a cell’s column.",
    { reference: ["Ячейка. Без неё — та, где стоит формула.", "A cell; that of the formula if left out."] },
  ],
  COLUMNS: ["Число столбцов.", "The number of columns."],
  DROP: [
    "Таблица без первых или последних строк и столбцов.",
    "A table without its first or last rows and columns.",
    {
      rows: [
        "Сколько строк убрать. Отрицательное число — с конца.",
        "How many rows to drop; from the end if negative.",
      ],
      columns: [
        "Сколько столбцов убрать. Отрицательное число — с конца.",
        "How many columns to drop; from the end if negative.",
      ],
    },
  ],
  EXPAND: ["Таблица, дополненная до нужного размера.", "A table made larger."],
  FILTER: [
    "Строки или столбцы, которые отвечают условию.",
    "The rows or columns that meet a condition.",
    {
      include: [
        "Что оставить: A2:A9>10. Условия умножают, чтобы выполнялись все.",
        "What to keep: A2:A9>10. Multiply conditions to need them all.",
      ],
    },
  ],
  FORMULATEXT: ["Формула ячейки, текстом.", "The formula of a cell, as text."],
  GETPIVOTDATA: [
    "Значение из сводной таблицы.",
    "A value of a pivot table.",
    { field: ["Поле, по которому выбирают.", "A field to choose by."] },
  ],
  HLOOKUP: [
    "Ищет значение в первой строке таблицы и даёт ячейку того же столбца.",
    "Finds a value in the first row of a table, and gives a cell of the same column.",
    {
      value: ["Что искать в первой строке.", "What to find in the first row."],
      row: ["Из какой строки таблицы взять ответ, считая с 1.", "Which row of the table to answer from, from 1."],
    },
  ],
  HSTACK: ["Ставит таблицы рядом.", "Puts tables side by side."],
  HYPERLINK: ["Ссылка, которую можно открыть из ячейки.", "A link that can be opened from the cell."],
  INDEX: [
    "Ячейка таблицы по номерам строки и столбца.",
    "The cell of a table in a row and a column.",
    {
      row: ["Номер строки. 0 — все строки.", "The number of the row. 0 is all rows."],
      column: ["Номер столбца. 0 — все столбцы.", "The number of the column. 0 is all columns."],
    },
  ],
  INDIRECT: [
    "Ячейки, адрес которых записан текстом.",
    "The cells whose address is a text.",
    { reference: ['Адрес или имя, текстом: "A"&B1.', 'An address or a name, as text: "A"&B1.'] },
  ],
  LOOKUP: [
    "Ищет значение в отсортированном ряду и берёт ответ из другого. {XLOOKUP} надёжнее.",
    "Finds a value in a sorted row or column, and answers from another. {XLOOKUP} is safer.",
    {
      value: ["Что искать.", "What to find."],
      vector: ["Отсортированная строка или столбец.", "A sorted row or column."],
    },
  ],
  MATCH: [
    "Место значения в строке или столбце, считая с 1.",
    "The place of a value in a row or column, from 1.",
    {
      value: ["Что искать.", "What to find."],
      array: ["Строка или столбец, в котором ищут.", "The row or column to search."],
      type: [
        "0 — точное совпадение, 1 — ближайшее меньшее, −1 — ближайшее большее в отсортированных данных. Без него — 1.",
        "0 for an exact match, 1 for the next smaller, −1 for the next larger one in sorted data; 1 if left out.",
      ],
    },
  ],
  OFFSET: [
    "Диапазон, сдвинутый от данной ячейки.",
    "A range at some distance from a cell.",
    {
      rows: ["На сколько строк вниз. Отрицательное число — вверх.", "How many rows down, or up if negative."],
      columns: [
        "На сколько столбцов вправо. Отрицательное число — влево.",
        "How many columns right, or left if negative.",
      ],
    },
  ],
  ROW: [
    "Номер строки ячейки.",
    "The number of a cell’s row.",
    { reference: ["Ячейка. Без неё — та, где стоит формула.", "A cell; that of the formula if left out."] },
  ],
  ROWS: ["Число строк.", "The number of rows."],
  SORT: [
    "Отсортированная таблица.",
    "A sorted table.",
    {
      index: [
        "По какому столбцу сортировать. Без него — по первому.",
        "Which column to sort by; the first if left out.",
      ],
    },
  ],
  SORTBY: [
    "Таблица, отсортированная по значениям другого диапазона.",
    "A table sorted by the values of another range.",
  ],
  TAKE: [
    "Первые или последние строки и столбцы таблицы.",
    "The first or last rows and columns of a table.",
    {
      rows: ["Сколько строк взять. Отрицательное число — с конца.", "How many rows to take; from the end if negative."],
      columns: [
        "Сколько столбцов взять. Отрицательное число — с конца.",
        "How many columns to take; from the end if negative.",
      ],
    },
  ],
  TOCOL: ["Вся таблица одним столбцом.", "A whole table as one column."],
  TOROW: ["Вся таблица одной строкой.", "A whole table as one row."],
  TRANSPOSE: ["Меняет строки и столбцы местами.", "Turns rows into columns and columns into rows."],
  UNIQUE: ["Значения без повторов.", "Values without repetitions."],
  VLOOKUP: [
    "Ищет значение в первом столбце таблицы и даёт ячейку той же строки.",
    "Finds a value in the first column of a table, and gives a cell of the same row.",
    {
      value: ["Что искать в первом столбце.", "What to find in the first column."],
      column: [
        "Из какого столбца таблицы взять ответ, считая с 1.",
        "Which column of the table to answer from, from 1.",
      ],
    },
  ],
  VSTACK: ["Ставит таблицы друг под другом.", "Puts tables below one another."],
  WRAPCOLS: [
    "Раскладывает ряд по столбцам.",
    "Wraps a row or column into columns.",
    { count: ["Сколько значений в столбце.", "How many values a column holds."] },
  ],
  WRAPROWS: [
    "Раскладывает ряд по строкам.",
    "Wraps a row or column into rows.",
    { count: ["Сколько значений в строке.", "How many values a row holds."] },
  ],
  XLOOKUP: [
    "Ищет значение в одном ряду и берёт ответ с того же места другого.",
    "Finds a value in one range, and answers from the same place of another.",
    { value: ["Что искать.", "What to find."] },
  ],
  XMATCH: [
    "Место значения в строке или столбце, считая с 1.",
    "The place of a value in a row or column, from 1.",
    { value: ["Что искать.", "What to find."] },
  ],
};
