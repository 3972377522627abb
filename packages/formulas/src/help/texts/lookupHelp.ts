/*
 * Supplies the help wording, in Russian and English, for spreadsheet functions that look up, pick,
 * reshape or sort cells. The code is one constant table with no logic: a function name leads to a
 * Russian summary, an English summary and, for some functions, an object that describes arguments
 * by name. Those argument entries repeat the same Russian-then-English order, so one position
 * means one language at both levels. Nothing is computed or changed here; a consumer picks the
 * function, then the language, then perhaps an argument. The import is type-only and is erased on
 * compilation, so it adds no runtime dependency.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * Order inside the arrays carries the language, so swapping two strings still type-checks as text
 * but shows the wrong one. The third element is optional, and it may cover just some arguments:
 * CHOOSE describes index alone. Signs and zero matter in the wording: on a five-row table, rows =
 * −2 makes TAKE return rows 4 and 5, while DROP leaves rows 1 to 3. For MATCH, searching 25 in
 * ascending 10, 20, 30 with type 1 gives position 2; in descending 30, 20, 10 with type −1 it
 * gives 1. LOOKUP carries {XLOOKUP} in both languages, so edit the two strings together.
 */
export const lookupHelp: HelpTexts = {
  ADDRESS: ["Адрес ячейки, текстом.", "Returns the address of a cell as text."],
  AREAS: ["Число отдельных диапазонов в ссылке.", "Returns the number of areas in a reference."],
  CHOOSE: [
    "Значение из списка по его номеру.",
    "Returns a value from a list by its position.",
    { index: ["Которое значение взять, считая с 1.", "The position of the value, starting at 1."] },
  ],
  CHOOSECOLS: [
    "Выбранные столбцы таблицы.",
    "Returns selected columns of a table.",
    {
      column: ["Номера столбцов. Отрицательные — с конца.", "The column numbers. Negative numbers count from the end."],
    },
  ],
  CHOOSEROWS: [
    "Выбранные строки таблицы.",
    "Returns selected rows of a table.",
    { row: ["Номера строк. Отрицательные — с конца.", "The row numbers. Negative numbers count from the end."] },
  ],
  COLUMN: [
    "Номер столбца ячейки.",
    "Returns the column number of a cell.",
    { reference: ["Ячейка. Без неё — та, где стоит формула.", "A cell; the formula’s own if omitted."] },
  ],
  COLUMNS: ["Число столбцов.", "Returns the number of columns."],
  DROP: [
    "Таблица без первых или последних строк и столбцов.",
    "Returns a table without its first or last rows and columns.",
    {
      rows: [
        "Сколько строк убрать. Отрицательное число — с конца.",
        "The number of rows to omit. Negative numbers count from the end.",
      ],
      columns: [
        "Сколько столбцов убрать. Отрицательное число — с конца.",
        "The number of columns to omit. Negative numbers count from the end.",
      ],
    },
  ],
  EXPAND: ["Таблица, дополненная до нужного размера.", "Expands a table to a given size."],
  FILTER: [
    "Строки или столбцы, которые отвечают условию.",
    "Returns the rows or columns that meet a condition.",
    {
      include: [
        "Что оставить: A2:A9>10. Условия умножают, чтобы выполнялись все.",
        "The condition for rows or columns to keep: A2:A9>10. Multiply conditions if all of them must be met.",
      ],
    },
  ],
  FORMULATEXT: ["Формула ячейки, текстом.", "Returns the formula of a cell as text."],
  GETPIVOTDATA: [
    "Значение из сводной таблицы.",
    "Returns a value from a pivot table.",
    { field: ["Поле, по которому выбирают.", "A field to filter by."] },
  ],
  HLOOKUP: [
    "Ищет значение в первой строке таблицы и даёт ячейку того же столбца.",
    "Finds a value in the first row of a table and returns a value from the same column.",
    {
      value: ["Что искать в первой строке.", "The value to find in the first row."],
      row: [
        "Из какой строки таблицы взять ответ, считая с 1.",
        "The row of the table to return a value from, starting at 1.",
      ],
    },
  ],
  HSTACK: ["Ставит таблицы рядом.", "Combines tables horizontally."],
  HYPERLINK: ["Ссылка, которую можно открыть из ячейки.", "Creates a link that opens when the cell is clicked."],
  INDEX: [
    "Ячейка таблицы по номерам строки и столбца.",
    "Returns the value at the intersection of a row and a column.",
    {
      row: ["Номер строки. 0 — все строки.", "The row number. 0 returns all rows."],
      column: ["Номер столбца. 0 — все столбцы.", "The column number. 0 returns all columns."],
    },
  ],
  INDIRECT: [
    "Ячейки, адрес которых записан текстом.",
    "Returns the reference specified by text.",
    { reference: ['Адрес или имя, текстом: "A"&B1.', 'An address or a name as text: "A"&B1.'] },
  ],
  LOOKUP: [
    "Ищет значение в отсортированном ряду и берёт ответ из другого. {XLOOKUP} надёжнее.",
    "Finds a value in a sorted row or column and returns a value from the same position in another one. {XLOOKUP} is more reliable.",
    {
      value: ["Что искать.", "The value to find."],
      vector: ["Отсортированная строка или столбец.", "A sorted row or column."],
    },
  ],
  MATCH: [
    "Место значения в строке или столбце, считая с 1.",
    "Returns the position of a value in a row or column, starting at 1.",
    {
      value: ["Что искать.", "The value to find."],
      array: ["Строка или столбец, в котором ищут.", "The row or column to search."],
      type: [
        "0 — точное совпадение, 1 — ближайшее меньшее, −1 — ближайшее большее в отсортированных данных. Без него — 1.",
        "0 exact match, 1 next smaller value in ascending data, −1 next larger value in descending data; 1 if omitted.",
      ],
    },
  ],
  OFFSET: [
    "Диапазон, сдвинутый от данной ячейки.",
    "Returns a range at a given distance from a cell.",
    {
      rows: [
        "На сколько строк вниз. Отрицательное число — вверх.",
        "The number of rows to move down. Negative numbers move up.",
      ],
      columns: [
        "На сколько столбцов вправо. Отрицательное число — влево.",
        "The number of columns to move right. Negative numbers move left.",
      ],
    },
  ],
  ROW: [
    "Номер строки ячейки.",
    "Returns the row number of a cell.",
    { reference: ["Ячейка. Без неё — та, где стоит формула.", "A cell; the formula’s own if omitted."] },
  ],
  ROWS: ["Число строк.", "Returns the number of rows."],
  SORT: [
    "Отсортированная таблица.",
    "Sorts the contents of a table.",
    {
      index: [
        "По какому столбцу сортировать. Без него — по первому.",
        "The number of the column to sort by; 1 if omitted.",
      ],
    },
  ],
  SORTBY: ["Таблица, отсортированная по значениям другого диапазона.", "Sorts a table by the values of another range."],
  TAKE: [
    "Первые или последние строки и столбцы таблицы.",
    "Returns the first or last rows and columns of a table.",
    {
      rows: [
        "Сколько строк взять. Отрицательное число — с конца.",
        "The number of rows to return. Negative numbers count from the end.",
      ],
      columns: [
        "Сколько столбцов взять. Отрицательное число — с конца.",
        "The number of columns to return. Negative numbers count from the end.",
      ],
    },
  ],
  TOCOL: ["Вся таблица одним столбцом.", "Returns all values of a table in one column."],
  TOROW: ["Вся таблица одной строкой.", "Returns all values of a table in one row."],
  TRANSPOSE: ["Меняет строки и столбцы местами.", "Swaps the rows and columns of a table."],
  UNIQUE: ["Значения без повторов.", "Returns the values of a range without duplicates."],
  VLOOKUP: [
    "Ищет значение в первом столбце таблицы и даёт ячейку той же строки.",
    "Finds a value in the first column of a table and returns a value from the same row.",
    {
      value: ["Что искать в первом столбце.", "The value to find in the first column."],
      column: [
        "Из какого столбца таблицы взять ответ, считая с 1.",
        "The column of the table to return a value from, starting at 1.",
      ],
    },
  ],
  VSTACK: ["Ставит таблицы друг под другом.", "Combines tables vertically."],
  WRAPCOLS: [
    "Раскладывает ряд по столбцам.",
    "Wraps a row or column into several columns.",
    { count: ["Сколько значений в столбце.", "The maximum number of values per column."] },
  ],
  WRAPROWS: [
    "Раскладывает ряд по строкам.",
    "Wraps a row or column into several rows.",
    { count: ["Сколько значений в строке.", "The maximum number of values per row."] },
  ],
  XLOOKUP: [
    "Ищет значение в одном ряду и берёт ответ с того же места другого.",
    "Finds a value in a range and returns a value from the same position in another range.",
    { value: ["Что искать.", "The value to find."] },
  ],
  XMATCH: [
    "Место значения в строке или столбце, считая с 1.",
    "Returns the position of a value in a row or column, starting at 1.",
    { value: ["Что искать.", "The value to find."] },
  ],
};
