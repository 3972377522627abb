/*
 * Supplies the Russian and English help for Bessel and error functions, number bases, bitwise
 * operations, units and complex numbers. `helpTexts` merges these entries into the lookup by
 * English name, and `getFunctionHelp` chooses the language by position: Russian first, English
 * second. `searchFunctions` matches typed words against the names and the short description, but
 * not against the texts of parameters, so a word by which a function should be found belongs in
 * the first two elements. Each word may match inside a longer one: "complex sine" finds IMSIN, but
 * also IMCOS, because "cosine" contains "sine".
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * The base conversions each describe `number` themselves, since its limits depend on the base. In
 * DEC2BIN, −512 to 511 is what ten binary digits hold in two’s complement: −2^9 to 2^9 − 1. IMDIV
 * and IMSUB describe both operands because their order changes the result, unlike in IMSUM and
 * IMPRODUCT, which leave them to the shared texts. DELTA and ERF say what happens if the second
 * argument is omitted: DELTA compares with 0, so DELTA(0) is 1, and ERF measures from 0 to its
 * only limit.
 */
export const engineeringHelp: HelpTexts = {
  BESSELI: ["Модифицированная функция Бесселя In(x).", "Returns the modified Bessel function In(x)."],
  BESSELJ: ["Функция Бесселя Jn(x).", "Returns the Bessel function Jn(x)."],
  BESSELK: ["Модифицированная функция Бесселя Kn(x).", "Returns the modified Bessel function Kn(x)."],
  BESSELY: ["Функция Бесселя Yn(x).", "Returns the Bessel function Yn(x)."],
  BIN2DEC: [
    "Двоичное число в десятичное.",
    "Converts a binary number to decimal.",
    { number: ["До 10 двоичных знаков.", "Up to 10 binary digits."] },
  ],
  BIN2HEX: [
    "Двоичное число в шестнадцатеричное.",
    "Converts a binary number to hexadecimal.",
    { number: ["До 10 двоичных знаков.", "Up to 10 binary digits."] },
  ],
  BIN2OCT: [
    "Двоичное число в восьмеричное.",
    "Converts a binary number to octal.",
    { number: ["До 10 двоичных знаков.", "Up to 10 binary digits."] },
  ],
  BITAND: ["Поразрядное И двух чисел.", "Returns the bitwise AND of two numbers."],
  BITLSHIFT: ["Сдвигает двоичные разряды числа влево.", "Shifts the bits of a number to the left."],
  BITOR: ["Поразрядное ИЛИ двух чисел.", "Returns the bitwise OR of two numbers."],
  BITRSHIFT: ["Сдвигает двоичные разряды числа вправо.", "Shifts the bits of a number to the right."],
  BITXOR: ["Поразрядное исключающее ИЛИ двух чисел.", "Returns the bitwise exclusive OR of two numbers."],
  COMPLEX: ["Комплексное число из двух частей.", "Returns a complex number with the given real and imaginary parts."],
  CONVERT: [
    "Переводит число из одной единицы измерения в другую.",
    "Converts a number from one unit of measurement to another.",
  ],
  DEC2BIN: [
    "Десятичное число в двоичное.",
    "Converts a decimal number to binary.",
    { number: ["Целое число от −512 до 511.", "An integer from −512 to 511."] },
  ],
  DEC2HEX: [
    "Десятичное число в шестнадцатеричное.",
    "Converts a decimal number to hexadecimal.",
    { number: ["Целое число.", "An integer."] },
  ],
  DEC2OCT: [
    "Десятичное число в восьмеричное.",
    "Converts a decimal number to octal.",
    { number: ["Целое число.", "An integer."] },
  ],
  DELTA: [
    "1, если числа равны, и 0, если нет.",
    "Returns 1 if two numbers are equal, otherwise 0.",
    { number2: ["Второе число. Без него — 0.", "The second number; 0 if omitted."] },
  ],
  ERF: [
    "Функция ошибок между двумя границами.",
    "Returns the error function between two limits.",
    {
      upper: [
        "Верхняя граница. Без неё считается от 0 до первой.",
        "The upper limit. If omitted, the result is for the interval from 0 to the first limit.",
      ],
    },
  ],
  "ERF.PRECISE": ["Функция ошибок от 0 до x.", "Returns the error function between 0 and x."],
  ERFC: [
    "Дополнительная функция ошибок: от x до бесконечности.",
    "Returns the complementary error function between x and infinity.",
  ],
  "ERFC.PRECISE": [
    "Дополнительная функция ошибок: от x до бесконечности.",
    "Returns the complementary error function between x and infinity.",
  ],
  GESTEP: [
    "1, если число не меньше порога, и 0, если меньше.",
    "Returns 1 if a number is greater than or equal to a threshold, otherwise 0.",
  ],
  HEX2BIN: [
    "Шестнадцатеричное число в двоичное.",
    "Converts a hexadecimal number to binary.",
    { number: ["До 10 шестнадцатеричных знаков.", "Up to 10 hexadecimal digits."] },
  ],
  HEX2DEC: [
    "Шестнадцатеричное число в десятичное.",
    "Converts a hexadecimal number to decimal.",
    { number: ["До 10 шестнадцатеричных знаков.", "Up to 10 hexadecimal digits."] },
  ],
  HEX2OCT: [
    "Шестнадцатеричное число в восьмеричное.",
    "Converts a hexadecimal number to octal.",
    { number: ["До 10 шестнадцатеричных знаков.", "Up to 10 hexadecimal digits."] },
  ],
  IMABS: ["Модуль комплексного числа.", "Returns the absolute value of a complex number."],
  IMAGINARY: ["Мнимая часть комплексного числа.", "Returns the imaginary part of a complex number."],
  IMARGUMENT: [
    "Аргумент комплексного числа: угол в радианах.",
    "Returns the argument of a complex number, an angle in radians.",
  ],
  IMCONJUGATE: ["Сопряжённое комплексное число.", "Returns the complex conjugate of a complex number."],
  IMCOS: ["Косинус комплексного числа.", "Returns the cosine of a complex number."],
  IMCOSH: ["Гиперболический косинус комплексного числа.", "Returns the hyperbolic cosine of a complex number."],
  IMCOT: ["Котангенс комплексного числа.", "Returns the cotangent of a complex number."],
  IMCSC: ["Косеканс комплексного числа.", "Returns the cosecant of a complex number."],
  IMCSCH: ["Гиперболический косеканс комплексного числа.", "Returns the hyperbolic cosecant of a complex number."],
  IMDIV: [
    "Частное двух комплексных чисел.",
    "Returns the quotient of two complex numbers.",
    {
      complex1: ["Что делить.", "The complex number to divide."],
      complex2: ["На что делить.", "The complex number to divide by."],
    },
  ],
  IMEXP: ["Число e в комплексной степени.", "Returns e raised to a complex power."],
  IMLN: ["Натуральный логарифм комплексного числа.", "Returns the natural logarithm of a complex number."],
  IMLOG10: ["Десятичный логарифм комплексного числа.", "Returns the base 10 logarithm of a complex number."],
  IMLOG2: ["Двоичный логарифм комплексного числа.", "Returns the base 2 logarithm of a complex number."],
  IMPOWER: ["Комплексное число в степени.", "Returns a complex number raised to a power."],
  IMPRODUCT: ["Произведение комплексных чисел.", "Returns the product of complex numbers."],
  IMREAL: ["Действительная часть комплексного числа.", "Returns the real part of a complex number."],
  IMSEC: ["Секанс комплексного числа.", "Returns the secant of a complex number."],
  IMSECH: ["Гиперболический секанс комплексного числа.", "Returns the hyperbolic secant of a complex number."],
  IMSIN: ["Синус комплексного числа.", "Returns the sine of a complex number."],
  IMSINH: ["Гиперболический синус комплексного числа.", "Returns the hyperbolic sine of a complex number."],
  IMSQRT: ["Квадратный корень комплексного числа.", "Returns the square root of a complex number."],
  IMSUB: [
    "Разность двух комплексных чисел.",
    "Returns the difference between two complex numbers.",
    {
      complex1: ["Из чего вычесть.", "The complex number to subtract from."],
      complex2: ["Что вычесть.", "The complex number to subtract."],
    },
  ],
  IMSUM: ["Сумма комплексных чисел.", "Returns the sum of complex numbers."],
  IMTAN: ["Тангенс комплексного числа.", "Returns the tangent of a complex number."],
  OCT2BIN: [
    "Восьмеричное число в двоичное.",
    "Converts an octal number to binary.",
    { number: ["До 10 восьмеричных знаков.", "Up to 10 octal digits."] },
  ],
  OCT2DEC: [
    "Восьмеричное число в десятичное.",
    "Converts an octal number to decimal.",
    { number: ["До 10 восьмеричных знаков.", "Up to 10 octal digits."] },
  ],
  OCT2HEX: [
    "Восьмеричное число в шестнадцатеричное.",
    "Converts an octal number to hexadecimal.",
    { number: ["До 10 восьмеричных знаков.", "Up to 10 octal digits."] },
  ],
};
