/*
 * Holds bilingual help for mathematical spreadsheet functions, from rounding and trigonometry to
 * matrices, random numbers and conditional sums. The English summaries are mostly short noun
 * phrases, such as "The square root.", rather than sentences opening with "Returns". Lookup goes
 * by function name, then by position: Russian first, English second, argument notes third where
 * present. The argument notes mainly record what a user could get wrong, such as permitted ranges,
 * units and the value assumed when an argument is left out. The table is plain data built once
 * when the module loads, and it calls nothing.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * Names with a dot, such as "CEILING.MATH", are quoted because a bare object key can't contain
 * one. COMBINA's summary says "The same", so it leans on COMBIN's wording: choosing 2 of 4 items
 * gives 6 ways without repeats and 10 with them. Keep similar functions distinct when editing: for
 * −2.5, INT rounds down to −3 but TRUNC cuts to −2, and EVEN moves 3 to 4 and −3 to −4, away from
 * zero. MOD takes the divisor's sign, so −7 by 3 leaves 2. MMULT's size rule means a 2×3 matrix
 * needs a second one with 3 rows.
 */
export const math: HelpTexts = {
  ABS: ["Число без знака.", "A number without its sign."],
  ACOS: [
    "Арккосинус в радианах.",
    "The arccosine in radians.",
    { number: ["Косинус угла, от −1 до 1.", "The cosine of the angle, from −1 to 1."] },
  ],
  ACOSH: [
    "Гиперболический арккосинус.",
    "The inverse hyperbolic cosine.",
    { number: ["Число не меньше 1.", "A number of 1 or more."] },
  ],
  ACOT: [
    "Арккотангенс в радианах.",
    "The arccotangent in radians.",
    { number: ["Котангенс угла.", "The cotangent of the angle."] },
  ],
  ACOTH: [
    "Гиперболический арккотангенс.",
    "The inverse hyperbolic cotangent.",
    { number: ["Число больше 1 или меньше −1.", "A number above 1 or below −1."] },
  ],
  AGGREGATE: [
    "Сумма, среднее или другой итог, который может пропускать скрытые строки и ошибки.",
    "A sum, an average or another total that can pass over hidden rows and errors.",
    {
      k: [
        "Для функций 14–19: место по порядку или доля.",
        "For the functions 14 to 19: the place in the order, or the part.",
      ],
      array: ["Диапазон с числами.", "A range with numbers."],
    },
  ],
  ARABIC: [
    "Обычное число вместо римского.",
    "The number that a Roman numeral stands for.",
    { text: ['Римское число: "XIV".', 'A Roman numeral: "XIV".'] },
  ],
  ASIN: [
    "Арксинус в радианах.",
    "The arcsine in radians.",
    { number: ["Синус угла, от −1 до 1.", "The sine of the angle, from −1 to 1."] },
  ],
  ASINH: ["Гиперболический арксинус.", "The inverse hyperbolic sine."],
  ATAN: [
    "Арктангенс в радианах.",
    "The arctangent in radians.",
    { number: ["Тангенс угла.", "The tangent of the angle."] },
  ],
  ATAN2: [
    "Угол между осью x и точкой, в радианах.",
    "The angle between the x axis and a point, in radians.",
    {
      x: ["Координата x точки.", "The x coordinate of the point."],
      y: ["Координата y точки.", "The y coordinate of the point."],
    },
  ],
  ATANH: [
    "Гиперболический арктангенс.",
    "The inverse hyperbolic tangent.",
    { number: ["Число между −1 и 1.", "A number between −1 and 1."] },
  ],
  BASE: [
    "Число в другой системе счисления, текстом.",
    "A number in another base, as text.",
    { number: ["Целое число не меньше 0.", "A whole number of 0 or more."] },
  ],
  CEILING: ["Округляет вверх до кратного.", "Rounds up to a multiple."],
  "CEILING.MATH": [
    "Округляет вверх до целого или кратного.",
    "Rounds up to a whole number or a multiple.",
    { significance: ["Шаг, до которого округлить. Без него — 1.", "The step to round to; 1 if left out."] },
  ],
  "CEILING.PRECISE": [
    "Округляет вверх до кратного, каким бы ни был знак.",
    "Rounds up to a multiple, whatever the sign.",
    { significance: ["Шаг, до которого округлить. Без него — 1.", "The step to round to; 1 if left out."] },
  ],
  COMBIN: [
    "Сколькими способами можно выбрать элементы, если порядок не важен.",
    "In how many ways items can be chosen in any order.",
    { number: ["Сколько всего элементов.", "How many items there are."] },
  ],
  COMBINA: [
    "То же, если элементы могут повторяться.",
    "The same where items can be chosen again.",
    { number: ["Сколько всего элементов.", "How many items there are."] },
  ],
  COS: ["Косинус угла.", "The cosine of an angle.", { number: ["Угол в радианах.", "An angle in radians."] }],
  COSH: ["Гиперболический косинус.", "The hyperbolic cosine."],
  COT: [
    "Котангенс угла.",
    "The cotangent of an angle.",
    { number: ["Угол в радианах, не 0.", "An angle in radians, not 0."] },
  ],
  COTH: ["Гиперболический котангенс.", "The hyperbolic cotangent.", { number: ["Число, не 0.", "A number, not 0."] }],
  CSC: [
    "Косеканс угла.",
    "The cosecant of an angle.",
    { number: ["Угол в радианах, не 0.", "An angle in radians, not 0."] },
  ],
  CSCH: ["Гиперболический косеканс.", "The hyperbolic cosecant.", { number: ["Число, не 0.", "A number, not 0."] }],
  DECIMAL: [
    "Обычное число вместо записи в другой системе счисления.",
    "The number that a text in another base stands for.",
    { text: ['Запись числа: "FF".', 'The digits: "FF".'] },
  ],
  DEGREES: ["Переводит радианы в градусы.", "Converts radians to degrees."],
  EVEN: ["Ближайшее чётное число, дальше от нуля.", "The next even number, away from zero."],
  EXP: ["Число e в степени.", "The number e to a power.", { number: ["Показатель степени.", "The exponent."] }],
  FACT: [
    "Факториал: произведение целых чисел от 1 до данного.",
    "The factorial: the product of the whole numbers up to this one.",
  ],
  FACTDOUBLE: [
    "Двойной факториал: произведение чисел через одно.",
    "The double factorial: the product of every second number.",
  ],
  FLOOR: ["Округляет вниз до кратного.", "Rounds down to a multiple."],
  "FLOOR.MATH": [
    "Округляет вниз до целого или кратного.",
    "Rounds down to a whole number or a multiple.",
    { significance: ["Шаг, до которого округлить. Без него — 1.", "The step to round to; 1 if left out."] },
  ],
  "FLOOR.PRECISE": [
    "Округляет вниз до кратного, каким бы ни был знак.",
    "Rounds down to a multiple, whatever the sign.",
    { significance: ["Шаг, до которого округлить. Без него — 1.", "The step to round to; 1 if left out."] },
  ],
  GCD: ["Наибольший общий делитель.", "The greatest common divisor."],
  INT: ["Округляет вниз до целого.", "Rounds down to a whole number."],
  "ISO.CEILING": [
    "Округляет вверх до кратного, каким бы ни был знак.",
    "Rounds up to a multiple, whatever the sign.",
    { significance: ["Шаг, до которого округлить. Без него — 1.", "The step to round to; 1 if left out."] },
  ],
  LCM: ["Наименьшее общее кратное.", "The least common multiple."],
  LN: ["Натуральный логарифм.", "The natural logarithm.", { number: ["Число больше 0.", "A number above 0."] }],
  LOG: [
    "Логарифм по данному основанию.",
    "The logarithm to a base.",
    { number: ["Число больше 0.", "A number above 0."] },
  ],
  LOG10: ["Десятичный логарифм.", "The logarithm to base 10.", { number: ["Число больше 0.", "A number above 0."] }],
  MDETERM: [
    "Определитель матрицы.",
    "The determinant of a matrix.",
    { array: ["Квадратный диапазон с числами.", "A square range of numbers."] },
  ],
  MINVERSE: [
    "Обратная матрица.",
    "The inverse of a matrix.",
    { array: ["Квадратный диапазон с числами.", "A square range of numbers."] },
  ],
  MMULT: [
    "Произведение двух матриц.",
    "The product of two matrices.",
    {
      array1: ["Первая матрица.", "The first matrix."],
      array2: [
        "Вторая: строк в ней столько, сколько столбцов в первой.",
        "The second, with as many rows as the first has columns.",
      ],
    },
  ],
  MOD: [
    "Остаток от деления. Его знак — как у делителя.",
    "The remainder of a division, with the sign of the divisor.",
    { number: ["Что делить.", "What to divide."] },
  ],
  MROUND: ["Округляет до ближайшего кратного.", "Rounds to the nearest multiple."],
  MULTINOMIAL: [
    "Факториал суммы, делённый на произведение факториалов.",
    "The factorial of the sum over the product of the factorials.",
  ],
  MUNIT: [
    "Единичная матрица.",
    "The identity matrix.",
    { size: ["Число строк и столбцов.", "The number of rows and columns."] },
  ],
  ODD: ["Ближайшее нечётное число, дальше от нуля.", "The next odd number, away from zero."],
  PI: ["Число π.", "The number π."],
  POWER: ["Число в степени.", "A number to a power."],
  PRODUCT: ["Перемножает числа.", "Multiplies numbers."],
  QUOTIENT: ["Целая часть от деления.", "The whole part of a division."],
  RADIANS: ["Переводит градусы в радианы.", "Converts degrees to radians."],
  RAND: [
    "Случайное число от 0 до 1, новое при каждом пересчёте.",
    "A random number from 0 to 1, a new one at each calculation.",
  ],
  RANDARRAY: [
    "Таблица случайных чисел.",
    "A table of random numbers.",
    {
      rows: ["Число строк. Без него — 1.", "The number of rows; 1 if left out."],
      columns: ["Число столбцов. Без него — 1.", "The number of columns; 1 if left out."],
    },
  ],
  RANDBETWEEN: ["Случайное целое число между двумя данными.", "A random whole number between two others."],
  ROMAN: [
    "Римское число, текстом.",
    "A Roman numeral, as text.",
    { number: ["Число от 0 до 3999.", "A number from 0 to 3999."] },
  ],
  ROUND: ["Округляет до нужного числа знаков.", "Rounds to so many decimal places."],
  ROUNDDOWN: ["Округляет к нулю.", "Rounds towards zero."],
  ROUNDUP: ["Округляет от нуля.", "Rounds away from zero."],
  SEC: ["Секанс угла.", "The secant of an angle.", { number: ["Угол в радианах.", "An angle in radians."] }],
  SECH: ["Гиперболический секанс.", "The hyperbolic secant."],
  SEQUENCE: [
    "Таблица чисел, идущих подряд.",
    "A table of numbers in a row.",
    {
      columns: ["Число столбцов. Без него — 1.", "The number of columns; 1 if left out."],
      start: ["Первое число. Без него — 1.", "The first number; 1 if left out."],
    },
  ],
  SERIESSUM: [
    "Сумма степенного ряда.",
    "The sum of a power series.",
    {
      x: ["Переменная ряда.", "The variable of the series."],
      n: ["Степень первого члена.", "The power of the first term."],
    },
  ],
  SIGN: ["Знак числа: 1, 0 или −1.", "The sign of a number: 1, 0 or −1."],
  SIN: ["Синус угла.", "The sine of an angle.", { number: ["Угол в радианах.", "An angle in radians."] }],
  SINH: ["Гиперболический синус.", "The hyperbolic sine."],
  SQRT: ["Квадратный корень.", "The square root.", { number: ["Число не меньше 0.", "A number of 0 or more."] }],
  SQRTPI: [
    "Корень из числа, умноженного на π.",
    "The square root of a number times π.",
    { number: ["Число не меньше 0.", "A number of 0 or more."] },
  ],
  SUBTOTAL: [
    "Итог по строкам, которые показывает фильтр. Другие такие итоги не считаются дважды.",
    "A total of the rows that a filter shows. Other subtotals aren’t counted twice.",
    {
      function_number: [
        "1 — среднее, 2 — число чисел, 3 — число значений, 4 — максимум, 5 — минимум, 9 — сумма. От 101 — и без строк, скрытых вручную.",
        "1 average, 2 count of numbers, 3 count of values, 4 maximum, 5 minimum, 9 sum. From 101 on also without rows hidden by hand.",
      ],
    },
  ],
  SUM: ["Складывает числа.", "Adds numbers."],
  SUMIF: ["Складывает ячейки, которые отвечают условию.", "Adds the cells that meet a condition."],
  SUMIFS: [
    "Складывает ячейки, которые отвечают всем условиям.",
    "Adds the cells that meet several conditions.",
    {
      sum_range: ["Ячейки, которые складываются.", "The cells to add up."],
      range: ["Ячейки, которые проверяются, такого же размера.", "The cells to check, of the same size."],
    },
  ],
  SUMPRODUCT: [
    "Перемножает диапазоны ячейка на ячейку и складывает произведения.",
    "Multiplies ranges cell by cell, and adds the products.",
    { array: ["Диапазоны одного размера.", "Ranges of the same size."] },
  ],
  SUMSQ: ["Сумма квадратов.", "The sum of squares."],
  SUMX2MY2: [
    "Сумма разностей квадратов двух рядов.",
    "The sum of the differences of squares of two sets.",
    {
      x: ["Первый ряд чисел.", "The first set of numbers."],
      y: ["Второй ряд, такой же длины.", "The second, of the same size."],
    },
  ],
  SUMX2PY2: [
    "Сумма всех квадратов двух рядов.",
    "The sum of all squares of two sets.",
    {
      x: ["Первый ряд чисел.", "The first set of numbers."],
      y: ["Второй ряд, такой же длины.", "The second, of the same size."],
    },
  ],
  SUMXMY2: [
    "Сумма квадратов разностей двух рядов.",
    "The sum of the squared differences of two sets.",
    {
      x: ["Первый ряд чисел.", "The first set of numbers."],
      y: ["Второй ряд, такой же длины.", "The second, of the same size."],
    },
  ],
  TAN: ["Тангенс угла.", "The tangent of an angle.", { number: ["Угол в радианах.", "An angle in radians."] }],
  TANH: ["Гиперболический тангенс.", "The hyperbolic tangent."],
  TRUNC: [
    "Отбрасывает лишние знаки без округления.",
    "Cuts off decimals without rounding.",
    {
      digits: [
        "Сколько знаков после запятой оставить. Без него — 0.",
        "How many decimal places to keep; 0 if left out.",
      ],
    },
  ],
};
