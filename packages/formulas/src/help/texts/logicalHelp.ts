/*
 * Gives the logical and function-applying entries an English text in complete sentences, beside
 * the same Russian strings that `logical` holds. Each tuple runs from Russian to English to
 * optional notes, and a reader of the data picks a language by position, so the order must be the
 * same at both levels. The entries are literals with no shared constants: even the identical notes
 * of REDUCE and SCAN are written out twice and have to be edited together. The type import only
 * checks the shape and leaves nothing behind at run time.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * The order of parameters in the {LAMBDA} notes is information the user depends on: MAKEARRAY
 * passes the row number before the column number, and REDUCE and SCAN pass the accumulated value
 * before the next item. Swapping them in the text would lead to formulas that subtract or divide
 * the wrong way round. BYCOL yields a row and BYROW a column, because there is one result per
 * column or row: a table of 3 rows and 2 columns gives 2 results from BYCOL and 3 from BYROW. XOR
 * depends on an odd count, so three met conditions give TRUE and two give FALSE.
 */
export const logicalHelp: HelpTexts = {
  AND: ["ИСТИНА, если выполнены все условия.", "Returns TRUE if all conditions are met."],
  BYCOL: [
    "Применяет функцию к каждому столбцу и даёт строку ответов.",
    "Applies a function to each column and returns a row of results.",
  ],
  BYROW: [
    "Применяет функцию к каждой строке и даёт столбец ответов.",
    "Applies a function to each row and returns a column of results.",
  ],
  FALSE: ["Логическое значение ЛОЖЬ.", "Returns the logical value FALSE."],
  IF: [
    "Одно значение, если условие выполнено, и другое, если нет.",
    "Returns one value if a condition is met, and another one if it is not.",
  ],
  IFERROR: [
    "Значение, а если в нём ошибка — то, что вы укажете.",
    "Returns a value, or an alternative if the value is an error.",
  ],
  IFNA: [
    "Значение, а вместо ошибки #Н/Д — то, что вы укажете.",
    "Returns a value, or an alternative if the value is #N/A.",
  ],
  IFS: [
    "Значение первого выполненного условия.",
    "Returns the value for the first condition that is met.",
    { value: ["Что показать, если это условие выполнено.", "The value to return if this condition is met."] },
  ],
  ISOMITTED: [
    "ИСТИНА, если параметр функции {LAMBDA} не передан.",
    "Returns TRUE if a parameter of a {LAMBDA} was omitted.",
  ],
  LAMBDA: ["Создаёт собственную функцию из параметров и вычисления.", "Defines a custom function with parameters."],
  LET: [
    "Даёт имена промежуточным значениям, чтобы не повторять их в формуле.",
    "Assigns names to values for use in an expression.",
  ],
  MAKEARRAY: [
    "Таблица, каждую ячейку которой вычисляет функция.",
    "Returns an array whose values are calculated by a function.",
    {
      function: [
        "Функция {LAMBDA} от номера строки и номера столбца.",
        "A {LAMBDA} with the row number and the column number as parameters.",
      ],
    },
  ],
  MAP: [
    "Применяет функцию к каждому значению.",
    "Applies a function to each value of an array.",
    {
      function: [
        "Функция {LAMBDA}, а перед ней могут стоять другие массивы.",
        "A {LAMBDA}. Further arrays can come before it.",
      ],
    },
  ],
  NOT: ["Меняет ИСТИНА на ЛОЖЬ и наоборот.", "Reverses a logical value: TRUE becomes FALSE, and FALSE becomes TRUE."],
  OR: ["ИСТИНА, если выполнено хотя бы одно условие.", "Returns TRUE if at least one condition is met."],
  REDUCE: [
    "Проходит по значениям, накапливая один ответ.",
    "Reduces an array to a single value by applying a function to each item.",
    {
      function: [
        "Функция {LAMBDA} от накопленного и очередного значения.",
        "A {LAMBDA} with the accumulated value and the next item as parameters.",
      ],
    },
  ],
  SCAN: [
    "Проходит по значениям и показывает каждый накопленный ответ.",
    "Applies a function to each item of an array and returns all intermediate results.",
    {
      function: [
        "Функция {LAMBDA} от накопленного и очередного значения.",
        "A {LAMBDA} with the accumulated value and the next item as parameters.",
      ],
    },
  ],
  SWITCH: [
    "Ответ того варианта, с которым совпало значение.",
    "Compares an expression with several values and returns the result for the first match.",
    {
      value: ["Вариант для сравнения.", "A value to compare with."],
      result: ["Ответ для этого варианта.", "The result for this value."],
    },
  ],
  TRUE: ["Логическое значение ИСТИНА.", "Returns the logical value TRUE."],
  XOR: ["ИСТИНА, если выполнено нечётное число условий.", "Returns TRUE if an odd number of conditions are met."],
};
