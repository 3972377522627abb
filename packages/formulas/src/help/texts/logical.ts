/*
 * Describes the logical functions, together with those that take a function as an argument, in
 * brief Russian and English. Each name maps to both summaries in that order, followed by argument
 * notes where the argument's role isn't plain from its name. Some strings contain a function name
 * in braces, as in {LAMBDA}; the braces stand in both languages and belong to the stored text, so
 * a rewording should keep them. `logicalHelp` has the same keys and Russian wording with more
 * formal English, and has to be changed along with this object when a meaning changes.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * Notes belong to one function, not to an argument name: `value` in IFS is what to show when its
 * condition holds, but in SWITCH it is the choice to compare with, and `result` is the answer.
 * REDUCE and SCAN share the same `function` note because they differ only in what they return.
 * Adding up 1, 2, 3 from 0, REDUCE gives 6 and SCAN gives 1, 3, 6. `function` is a reserved word,
 * yet it is valid as a property name without quotes.
 */
export const logical: HelpTexts = {
  AND: ["ИСТИНА, если выполнены все условия.", "TRUE if all conditions are met."],
  BYCOL: [
    "Применяет функцию к каждому столбцу и даёт строку ответов.",
    "Applies a function to each column, and gives a row of answers.",
  ],
  BYROW: [
    "Применяет функцию к каждой строке и даёт столбец ответов.",
    "Applies a function to each row, and gives a column of answers.",
  ],
  FALSE: ["Логическое значение ЛОЖЬ.", "The value FALSE."],
  IF: [
    "Одно значение, если условие выполнено, и другое, если нет.",
    "One value if a condition is met, and another if not.",
  ],
  IFERROR: ["Значение, а если в нём ошибка — то, что вы укажете.", "A value, or what you choose if it is an error."],
  IFNA: ["Значение, а вместо ошибки #Н/Д — то, что вы укажете.", "A value, or what you choose if it is #N/A."],
  IFS: [
    "Значение первого выполненного условия.",
    "The value of the first condition that is met.",
    { value: ["Что показать, если это условие выполнено.", "What to show if this condition is met."] },
  ],
  ISOMITTED: ["ИСТИНА, если параметр функции {LAMBDA} не передан.", "TRUE if a parameter of a {LAMBDA} was left out."],
  LAMBDA: [
    "Создаёт собственную функцию из параметров и вычисления.",
    "Makes a function of your own from parameters and a calculation.",
  ],
  LET: [
    "Даёт имена промежуточным значениям, чтобы не повторять их в формуле.",
    "Gives names to values, so that a formula needn’t repeat them.",
  ],
  MAKEARRAY: [
    "Таблица, каждую ячейку которой вычисляет функция.",
    "A table whose cells a function works out.",
    {
      function: [
        "Функция {LAMBDA} от номера строки и номера столбца.",
        "A {LAMBDA} of the row’s and the column’s number.",
      ],
    },
  ],
  MAP: [
    "Применяет функцию к каждому значению.",
    "Applies a function to each value.",
    {
      function: [
        "Функция {LAMBDA}, а перед ней могут стоять другие массивы.",
        "A {LAMBDA}. More arrays can stand before it.",
      ],
    },
  ],
  NOT: ["Меняет ИСТИНА на ЛОЖЬ и наоборот.", "Turns TRUE into FALSE and the other way round."],
  OR: ["ИСТИНА, если выполнено хотя бы одно условие.", "TRUE if at least one condition is met."],
  REDUCE: [
    "Проходит по значениям, накапливая один ответ.",
    "Goes through values and gathers one answer.",
    {
      function: [
        "Функция {LAMBDA} от накопленного и очередного значения.",
        "A {LAMBDA} of what is gathered and the next value.",
      ],
    },
  ],
  SCAN: [
    "Проходит по значениям и показывает каждый накопленный ответ.",
    "Goes through values and shows each answer on the way.",
    {
      function: [
        "Функция {LAMBDA} от накопленного и очередного значения.",
        "A {LAMBDA} of what is gathered and the next value.",
      ],
    },
  ],
  SWITCH: [
    "Ответ того варианта, с которым совпало значение.",
    "The answer of the choice that a value equals.",
    {
      value: ["Вариант для сравнения.", "A choice to compare with."],
      result: ["Ответ для этого варианта.", "The answer for this choice."],
    },
  ],
  TRUE: ["Логическое значение ИСТИНА.", "The value TRUE."],
  XOR: ["ИСТИНА, если выполнено нечётное число условий.", "TRUE if an odd number of conditions is met."],
};
