/*
 * Gives the mathematical functions a Russian and an English description, with the English phrased
 * as full statements of what the function does: "Returns…", "Rounds…", "Converts…". It is a static
 * table read by function name, then by language position, with optional notes keyed by argument
 * name. Its strings are literals of its own, not references to the math table, so rewording an
 * entry in one leaves the other as it was. Limits and defaults sit inside the prose; the table
 * itself checks no argument and supplies no default to a calculation. The type import disappears
 * on compilation.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * Both languages must state the same limits and defaults, since a reader sees them as separate
 * texts; change "1 if omitted" and its Russian partner together. One argument key can stand for a
 * repeated argument, as array does for SUMPRODUCT's ranges. The three paired sums are easily
 * confused: with x = 3, 4 and y = 1, 2, SUMX2MY2 gives 8 + 12 = 20, SUMX2PY2 gives 10 + 20 = 30,
 * and SUMXMY2 gives 4 + 4 = 8. MULTINOMIAL of 2 and 3 is 5! / (2! · 3!) = 10. In SUBTOTAL, 9 sums
 * and 109 also skips manually hidden rows.
 */
export const mathHelp: HelpTexts = {
  ABS: ["Число без знака.", "Returns the absolute value of a number."],
  ACOS: [
    "Арккосинус в радианах.",
    "Returns the arccosine of a number in radians.",
    { number: ["Косинус угла, от −1 до 1.", "The cosine of the angle, from −1 to 1."] },
  ],
  ACOSH: [
    "Гиперболический арккосинус.",
    "Returns the inverse hyperbolic cosine of a number.",
    { number: ["Число не меньше 1.", "A number greater than or equal to 1."] },
  ],
  ACOT: [
    "Арккотангенс в радианах.",
    "Returns the arccotangent of a number in radians.",
    { number: ["Котангенс угла.", "The cotangent of the angle."] },
  ],
  ACOTH: [
    "Гиперболический арккотангенс.",
    "Returns the inverse hyperbolic cotangent of a number.",
    { number: ["Число больше 1 или меньше −1.", "A number greater than 1 or less than −1."] },
  ],
  AGGREGATE: [
    "Сумма, среднее или другой итог, который может пропускать скрытые строки и ошибки.",
    "Returns an aggregate such as a sum or an average. Can ignore hidden rows and errors.",
    {
      k: [
        "Для функций 14–19: место по порядку или доля.",
        "For the functions 14 to 19: the position in the sorted values, the percentile or the quartile.",
      ],
      array: ["Диапазон с числами.", "A range that contains numbers."],
    },
  ],
  ARABIC: [
    "Обычное число вместо римского.",
    "Converts a Roman numeral to a number.",
    { text: ['Римское число: "XIV".', 'A Roman numeral: "XIV".'] },
  ],
  ASIN: [
    "Арксинус в радианах.",
    "Returns the arcsine of a number in radians.",
    { number: ["Синус угла, от −1 до 1.", "The sine of the angle, from −1 to 1."] },
  ],
  ASINH: ["Гиперболический арксинус.", "Returns the inverse hyperbolic sine of a number."],
  ATAN: [
    "Арктангенс в радианах.",
    "Returns the arctangent of a number in radians.",
    { number: ["Тангенс угла.", "The tangent of the angle."] },
  ],
  ATAN2: [
    "Угол между осью x и точкой, в радианах.",
    "Returns the angle between the x axis and a point, in radians.",
    {
      x: ["Координата x точки.", "The x coordinate of the point."],
      y: ["Координата y точки.", "The y coordinate of the point."],
    },
  ],
  ATANH: [
    "Гиперболический арктангенс.",
    "Returns the inverse hyperbolic tangent of a number.",
    { number: ["Число между −1 и 1.", "A number between −1 and 1."] },
  ],
  BASE: [
    "Число в другой системе счисления, текстом.",
    "Converts a number to text in another base.",
    { number: ["Целое число не меньше 0.", "An integer greater than or equal to 0."] },
  ],
  CEILING: ["Округляет вверх до кратного.", "Rounds a number up to a multiple."],
  "CEILING.MATH": [
    "Округляет вверх до целого или кратного.",
    "Rounds a number up to an integer or a multiple.",
    { significance: ["Шаг, до которого округлить. Без него — 1.", "The multiple to round to; 1 if omitted."] },
  ],
  "CEILING.PRECISE": [
    "Округляет вверх до кратного, каким бы ни был знак.",
    "Rounds a number up to a multiple, regardless of its sign.",
    { significance: ["Шаг, до которого округлить. Без него — 1.", "The multiple to round to; 1 if omitted."] },
  ],
  COMBIN: [
    "Сколькими способами можно выбрать элементы, если порядок не важен.",
    "Counts combinations without repetitions.",
    { number: ["Сколько всего элементов.", "The number of items."] },
  ],
  COMBINA: [
    "То же, если элементы могут повторяться.",
    "Counts combinations with repetitions.",
    { number: ["Сколько всего элементов.", "The number of items."] },
  ],
  COS: ["Косинус угла.", "Returns the cosine of an angle.", { number: ["Угол в радианах.", "An angle in radians."] }],
  COSH: ["Гиперболический косинус.", "Returns the hyperbolic cosine of a number."],
  COT: [
    "Котангенс угла.",
    "Returns the cotangent of an angle.",
    { number: ["Угол в радианах, не 0.", "An angle in radians other than 0."] },
  ],
  COTH: [
    "Гиперболический котангенс.",
    "Returns the hyperbolic cotangent of a number.",
    { number: ["Число, не 0.", "A number other than 0."] },
  ],
  CSC: [
    "Косеканс угла.",
    "Returns the cosecant of an angle.",
    { number: ["Угол в радианах, не 0.", "An angle in radians other than 0."] },
  ],
  CSCH: [
    "Гиперболический косеканс.",
    "Returns the hyperbolic cosecant of a number.",
    { number: ["Число, не 0.", "A number other than 0."] },
  ],
  DECIMAL: [
    "Обычное число вместо записи в другой системе счисления.",
    "Converts text in another base to a decimal number.",
    { text: ['Запись числа: "FF".', 'The digits: "FF".'] },
  ],
  DEGREES: ["Переводит радианы в градусы.", "Converts radians to degrees."],
  EVEN: ["Ближайшее чётное число, дальше от нуля.", "Rounds a number away from zero to the nearest even integer."],
  EXP: ["Число e в степени.", "Returns e raised to a power.", { number: ["Показатель степени.", "The exponent."] }],
  FACT: ["Факториал: произведение целых чисел от 1 до данного.", "Returns the factorial of a number."],
  FACTDOUBLE: ["Двойной факториал: произведение чисел через одно.", "Returns the double factorial of a number."],
  FLOOR: ["Округляет вниз до кратного.", "Rounds a number down to a multiple."],
  "FLOOR.MATH": [
    "Округляет вниз до целого или кратного.",
    "Rounds a number down to an integer or a multiple.",
    { significance: ["Шаг, до которого округлить. Без него — 1.", "The multiple to round to; 1 if omitted."] },
  ],
  "FLOOR.PRECISE": [
    "Округляет вниз до кратного, каким бы ни был знак.",
    "Rounds a number down to a multiple, regardless of its sign.",
    { significance: ["Шаг, до которого округлить. Без него — 1.", "The multiple to round to; 1 if omitted."] },
  ],
  GCD: ["Наибольший общий делитель.", "Returns the greatest common divisor."],
  INT: ["Округляет вниз до целого.", "Rounds a number down to the nearest integer."],
  "ISO.CEILING": [
    "Округляет вверх до кратного, каким бы ни был знак.",
    "Rounds a number up to a multiple, regardless of its sign.",
    { significance: ["Шаг, до которого округлить. Без него — 1.", "The multiple to round to; 1 if omitted."] },
  ],
  LCM: ["Наименьшее общее кратное.", "Returns the least common multiple."],
  LN: [
    "Натуральный логарифм.",
    "Returns the natural logarithm of a number.",
    { number: ["Число больше 0.", "A number greater than 0."] },
  ],
  LOG: [
    "Логарифм по данному основанию.",
    "Returns the logarithm of a number to a given base.",
    { number: ["Число больше 0.", "A number greater than 0."] },
  ],
  LOG10: [
    "Десятичный логарифм.",
    "Returns the base 10 logarithm of a number.",
    { number: ["Число больше 0.", "A number greater than 0."] },
  ],
  MDETERM: [
    "Определитель матрицы.",
    "Returns the determinant of a matrix.",
    { array: ["Квадратный диапазон с числами.", "A square range of numbers."] },
  ],
  MINVERSE: [
    "Обратная матрица.",
    "Returns the inverse of a matrix.",
    { array: ["Квадратный диапазон с числами.", "A square range of numbers."] },
  ],
  MMULT: [
    "Произведение двух матриц.",
    "Returns the product of two matrices.",
    {
      array1: ["Первая матрица.", "The first matrix."],
      array2: [
        "Вторая: строк в ней столько, сколько столбцов в первой.",
        "The second matrix, with as many rows as the first one has columns.",
      ],
    },
  ],
  MOD: [
    "Остаток от деления. Его знак — как у делителя.",
    "Returns the remainder of a division, with the sign of the divisor.",
    { number: ["Что делить.", "The number to divide."] },
  ],
  MROUND: ["Округляет до ближайшего кратного.", "Rounds a number to the nearest multiple."],
  MULTINOMIAL: [
    "Факториал суммы, делённый на произведение факториалов.",
    "Returns the multinomial coefficient of a set of numbers.",
  ],
  MUNIT: [
    "Единичная матрица.",
    "Returns the identity matrix.",
    { size: ["Число строк и столбцов.", "The number of rows and columns."] },
  ],
  ODD: ["Ближайшее нечётное число, дальше от нуля.", "Rounds a number away from zero to the nearest odd integer."],
  PI: ["Число π.", "Returns the number π."],
  POWER: ["Число в степени.", "Returns a number raised to a power."],
  PRODUCT: ["Перемножает числа.", "Multiplies numbers."],
  QUOTIENT: ["Целая часть от деления.", "Returns the integer part of a division."],
  RADIANS: ["Переводит градусы в радианы.", "Converts degrees to radians."],
  RAND: [
    "Случайное число от 0 до 1, новое при каждом пересчёте.",
    "Returns a random number between 0 and 1. It changes with each calculation.",
  ],
  RANDARRAY: [
    "Таблица случайных чисел.",
    "Returns an array of random numbers.",
    {
      rows: ["Число строк. Без него — 1.", "The number of rows; 1 if omitted."],
      columns: ["Число столбцов. Без него — 1.", "The number of columns; 1 if omitted."],
    },
  ],
  RANDBETWEEN: ["Случайное целое число между двумя данными.", "Returns a random integer between two numbers."],
  ROMAN: [
    "Римское число, текстом.",
    "Converts a number to a Roman numeral.",
    { number: ["Число от 0 до 3999.", "A number from 0 to 3999."] },
  ],
  ROUND: ["Округляет до нужного числа знаков.", "Rounds a number to a number of decimal places."],
  ROUNDDOWN: ["Округляет к нулю.", "Rounds a number towards zero."],
  ROUNDUP: ["Округляет от нуля.", "Rounds a number away from zero."],
  SEC: ["Секанс угла.", "Returns the secant of an angle.", { number: ["Угол в радианах.", "An angle in radians."] }],
  SECH: ["Гиперболический секанс.", "Returns the hyperbolic secant of a number."],
  SEQUENCE: [
    "Таблица чисел, идущих подряд.",
    "Returns an array of consecutive numbers.",
    {
      columns: ["Число столбцов. Без него — 1.", "The number of columns; 1 if omitted."],
      start: ["Первое число. Без него — 1.", "The first number; 1 if omitted."],
    },
  ],
  SERIESSUM: [
    "Сумма степенного ряда.",
    "Returns the sum of a power series.",
    {
      x: ["Переменная ряда.", "The variable of the series."],
      n: ["Степень первого члена.", "The exponent of the first term."],
    },
  ],
  SIGN: ["Знак числа: 1, 0 или −1.", "Returns the sign of a number: 1, 0 or −1."],
  SIN: ["Синус угла.", "Returns the sine of an angle.", { number: ["Угол в радианах.", "An angle in radians."] }],
  SINH: ["Гиперболический синус.", "Returns the hyperbolic sine of a number."],
  SQRT: [
    "Квадратный корень.",
    "Returns the square root of a number.",
    { number: ["Число не меньше 0.", "A number greater than or equal to 0."] },
  ],
  SQRTPI: [
    "Корень из числа, умноженного на π.",
    "Returns the square root of a number multiplied by π.",
    { number: ["Число не меньше 0.", "A number greater than or equal to 0."] },
  ],
  SUBTOTAL: [
    "Итог по строкам, которые показывает фильтр. Другие такие итоги не считаются дважды.",
    "Returns a subtotal of the rows that are not filtered out. Ignores other subtotals.",
    {
      function_number: [
        "1 — среднее, 2 — число чисел, 3 — число значений, 4 — максимум, 5 — минимум, 9 — сумма. От 101 — и без строк, скрытых вручную.",
        "1 average, 2 count of numbers, 3 count of values, 4 maximum, 5 minimum, 9 sum. From 101, manually hidden rows are ignored, too.",
      ],
    },
  ],
  SUM: ["Складывает числа.", "Adds numbers."],
  SUMIF: ["Складывает ячейки, которые отвечают условию.", "Adds the cells that meet a condition."],
  SUMIFS: [
    "Складывает ячейки, которые отвечают всем условиям.",
    "Adds the cells that meet several conditions.",
    {
      sum_range: ["Ячейки, которые складываются.", "The cells to add."],
      range: ["Ячейки, которые проверяются, такого же размера.", "The cells to check, of the same size."],
    },
  ],
  SUMPRODUCT: [
    "Перемножает диапазоны ячейка на ячейку и складывает произведения.",
    "Multiplies the corresponding cells of ranges and adds the products.",
    { array: ["Диапазоны одного размера.", "Ranges of the same size."] },
  ],
  SUMSQ: ["Сумма квадратов.", "Returns the sum of the squares of numbers."],
  SUMX2MY2: [
    "Сумма разностей квадратов двух рядов.",
    "Returns the sum of the differences between the squares of corresponding values.",
    {
      x: ["Первый ряд чисел.", "The first set of numbers."],
      y: ["Второй ряд, такой же длины.", "The second set of numbers, of the same size."],
    },
  ],
  SUMX2PY2: [
    "Сумма всех квадратов двух рядов.",
    "Returns the sum of the sums of the squares of corresponding values.",
    {
      x: ["Первый ряд чисел.", "The first set of numbers."],
      y: ["Второй ряд, такой же длины.", "The second set of numbers, of the same size."],
    },
  ],
  SUMXMY2: [
    "Сумма квадратов разностей двух рядов.",
    "Returns the sum of the squares of the differences between corresponding values.",
    {
      x: ["Первый ряд чисел.", "The first set of numbers."],
      y: ["Второй ряд, такой же длины.", "The second set of numbers, of the same size."],
    },
  ],
  TAN: ["Тангенс угла.", "Returns the tangent of an angle.", { number: ["Угол в радианах.", "An angle in radians."] }],
  TANH: ["Гиперболический тангенс.", "Returns the hyperbolic tangent of a number."],
  TRUNC: [
    "Отбрасывает лишние знаки без округления.",
    "Removes decimals from a number without rounding.",
    {
      digits: [
        "Сколько знаков после запятой оставить. Без него — 0.",
        "The number of decimal places to keep; 0 if omitted.",
      ],
    },
  ],
};
