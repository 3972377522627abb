/*
 * Supplies descriptions of statistical spreadsheet functions and of some of their arguments, each
 * in Russian and then English, with the English mostly phrased as what the function returns or
 * counts. An entry is either a tuple, whose optional third element maps argument names to further
 * pairs, or a string that sends the reader to another key of the table. Texts needed by several
 * entries, and a few needed once, are constants that the table refers to while it is being built,
 * so they have to come first. They are private to the module, so editing one changes the entries
 * of this table and nothing in statistics.ts.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * Because of as const this is a readonly tuple of exactly two strings; without it the type would
 * widen to string[], and the compiler would no longer know that there are two. Every entry that
 * names the constant holds the same array object, not a copy, so a change made at run time would
 * show in all of them. It describes array in most places and reference in the two RANK functions.
 */
const arrayOfNumbers = ["Диапазон с числами.", "A range that contains numbers."] as const;
/**
 * Explains k as a fraction for PERCENTILE.INC and PERCENTILE.EXC, whose descriptions speak of the
 * k-th percentile. The scale matters: the 90th percentile is asked for with 0.9, not with 90.
 * LARGE and SMALL use the name k for a whole position counted from 1, and so have texts of their
 * own. The decimal sign follows the language, a comma in Russian and a point in English.
 */
const part = [
  "Доля от 0 до 1: 0,9 — граница, ниже которой 90% данных.",
  "A fraction from 0 to 1: 0.9 for the value below which 90% of the data lie.",
] as const;
/**
 * Significant digits are not decimal places: they are counted from the first digit that isn’t 0.
 * With the default of 3, one eighth is 0.125, while one thirtieth is 0.0333, which has four
 * decimals. Keep the word significant when rewording. Both PERCENTRANK functions use this under
 * digits, and PERCENTRANK has it through its reference to PERCENTRANK.INC.
 */
const digitsKept = [
  "Сколько значащих цифр в ответе. Без него — 3.",
  "The number of significant digits of the result; 3 if omitted.",
] as const;
/**
 * The sense of the order is easy to turn round. In descending order the largest number has rank 1,
 * so among 7, 7 and 3 both sevens come first: RANK.EQ gives each 1, and RANK.AVG gives the average
 * of 1 and 2, which is 1.5. In ascending order the 3 has rank 1 and the sevens get 2 or 2.5. Any
 * number other than 0 means ascending, not just 1, and the text has to keep saying so.
 */
const rankOrder = [
  "0 — место сверху, от большего; не 0 — снизу. Без него — 0.",
  "0 for descending order, any other number for ascending order; 0 if omitted.",
] as const;
/**
 * Applies to the argument probability where it is the chance in one trial: in the three BINOM
 * entries, in NEGBINOM.DIST and in the older NEGBINOMDIST. BINOMDIST and CRITBINOM need no
 * mention, since they point at entries that have it. An inverse function’s target probability is a
 * different thing and shouldn’t borrow this text; BINOM.INV shows both side by side.
 */
const ofSuccess = ["Вероятность успеха в одном испытании.", "The probability of success in one trial."] as const;
/**
 * Significance and confidence add up to 1, which is what the example shows: 0.05 goes with 95%,
 * and 0.1 would go with 90%. Entering 0.95 for a 95% interval is the mistake the example guards
 * against, so keep a number in the text. It is used by CONFIDENCE.NORM and CONFIDENCE.T, and
 * CONFIDENCE follows the first of them.
 */
const level = [
  "Уровень значимости: 0,05 — для доверия 95%.",
  "The significance level: 0.05 for a confidence level of 95%.",
] as const;
/**
 * Cumulative is the word that counts here: alpha in BINOM.INV is compared with the chance of at
 * most so many successes, not of exactly so many. For three trials at 0.5 the cumulative values
 * are 0.125, 0.5, 0.875 and 1 for 0 to 3 successes. An alpha of 0.6 is passed over at 1 success
 * and reached at 2, so the result is 2.
 */
const limit = ["Вероятность, которую нужно достичь.", "The cumulative probability to reach."] as const;
/**
 * Each code in T.TEST picks a different form of the test. Code 1 works on the differences within
 * pairs, so both ranges need the same number of values. Codes 2 and 3 take the sets as separate
 * samples, which may differ in size; 2 assumes one common variance and 3 does not. The English
 * says two-sample for both, so the variances are the only thing that tells 2 from 3.
 */
const testType = [
  "1 — парный, 2 — с равными дисперсиями, 3 — с разными.",
  "1 paired, 2 two-sample with equal variances, 3 two-sample with unequal variances.",
] as const;
/**
 * The count x in POISSON.DIST, and so in POISSON as well. Only x is shared out as a constant; the
 * mean has its text written in the entry, as the expected number of events. A count is a whole
 * number from 0 up, while the expected number may be a fraction such as 2.5.
 */
const events = ["Число событий.", "The number of events."] as const;
/**
 * Means the items there are to choose from, under number in PERMUT and PERMUTATIONA. The count of
 * those chosen is another argument, for which neither entry has a text. With 4 items and 2 chosen,
 * the results are 4 · 3 = 12 without repetitions and 4 · 4 = 16 with them, so mixing up the two
 * arguments changes the answer.
 */
const all = ["Сколько всего элементов.", "The number of items."] as const;
/**
 * Z.TEST sets this value against the mean of the data in array. When the two are equal, the
 * one-tailed probability is 0.5; when the value lies above the mean of the data, the result rises
 * above 0.5, and below it the result falls. ZTEST shows the same texts through its reference.
 */
const tested = ["Значение, которое проверяется.", "The value to test."] as const;

/**
 * Says what happens when known_x is omitted in GROWTH, LINEST, LOGEST and TREND: the y values are
 * numbered from 1, not from 0. This affects the constant term of the result. For y values 2, 4 and
 * 8, LOGEST fits y = b · m^x with m = 2 and b = 1; counting from 0 would give b = 2.
 * FORECAST.LINEAR doesn’t use this text, and describes the x to predict for instead.
 */
const xOrCount = [
  "Известные значения x. Без них — 1, 2, 3 и так далее.",
  "The known x values; 1, 2, 3 and so on if omitted.",
] as const;
/**
 * Covers array2 in F.TEST and T.TEST, where two sets are compared. The key in the entry has to be
 * the argument’s own name, array2, because that name is all that ties a text to an argument. The
 * wording names no test, so it fits both.
 */
const second = ["Второй ряд чисел.", "The second set of numbers."] as const;

/**
 * Before renaming or removing a key, search the table for it as a value and in braces: STDEV.S is
 * the target of STDEV, and {NEGBINOM.DIST} is named in the texts of NEGBINOMDIST. TDIST has its
 * own texts because it covers one tail or two, where T.DIST.2T and T.DIST.RT cover one case each.
 * In the LOGNORM entries mean and deviation belong to the logarithm, so a mean of 0 puts the
 * median of the values at e to the power 0, which is 1. QUARTILE.EXC lists 1, 2 or 3 because it
 * excludes both ends.
 */
export const statisticsHelp: HelpTexts = {
  AVEDEV: ["Среднее отклонение чисел от их среднего.", "Returns the average of the absolute deviations from the mean."],
  AVERAGE: ["Среднее арифметическое.", "Returns the average of numbers."],
  AVERAGEA: [
    "Среднее, где текст считается нулём, а ИСТИНА — единицей.",
    "Returns the average of values. Text counts as 0 and TRUE as 1.",
  ],
  AVERAGEIF: ["Среднее ячеек, которые отвечают условию.", "Returns the average of the cells that meet a condition."],
  AVERAGEIFS: [
    "Среднее ячеек, которые отвечают всем условиям.",
    "Returns the average of the cells that meet several conditions.",
    {
      average_range: ["Ячейки, среднее которых нужно найти.", "The cells to average."],
      range: ["Ячейки, которые проверяются, такого же размера.", "The cells to check, of the same size."],
    },
  ],
  "BETA.DIST": ["Бета-распределение.", "Returns the beta distribution."],
  "BETA.INV": [
    "Значение, при котором бета-распределение достигает вероятности.",
    "Returns the inverse of the cumulative beta distribution.",
  ],
  BETADIST: [
    "Накопленная вероятность бета-распределения. Новая функция — {BETA.DIST}.",
    "Returns the cumulative beta distribution. Replaced by {BETA.DIST}.",
  ],
  BETAINV: "BETA.INV",
  "BINOM.DIST": [
    "Вероятность числа успехов в серии испытаний.",
    "Returns the binomial distribution.",
    { probability: ofSuccess },
  ],
  "BINOM.DIST.RANGE": [
    "Вероятность того, что число успехов попадёт в границы.",
    "Returns the probability that the number of successes is within limits, for a binomial distribution.",
    { probability: ofSuccess },
  ],
  "BINOM.INV": [
    "Наименьшее число успехов, при котором достигается вероятность.",
    "Returns the smallest number of successes whose cumulative binomial probability reaches a given value.",
    { probability: ofSuccess, alpha: limit },
  ],
  BINOMDIST: "BINOM.DIST",
  CHIDIST: "CHISQ.DIST.RT",
  CHIINV: "CHISQ.INV.RT",
  "CHISQ.DIST": ["Распределение хи-квадрат.", "Returns the chi-squared distribution."],
  "CHISQ.DIST.RT": [
    "Вероятность того, что хи-квадрат больше значения.",
    "Returns the right-tailed probability of the chi-squared distribution.",
  ],
  "CHISQ.INV": [
    "Значение, ниже которого хи-квадрат лежит с данной вероятностью.",
    "Returns the inverse of the left-tailed probability of the chi-squared distribution.",
  ],
  "CHISQ.INV.RT": [
    "Значение, выше которого хи-квадрат лежит с данной вероятностью.",
    "Returns the inverse of the right-tailed probability of the chi-squared distribution.",
  ],
  "CHISQ.TEST": [
    "Проверяет хи-квадратом, отвечают ли данные ожиданиям.",
    "Returns the result of the chi-squared test for independence.",
  ],
  CHITEST: "CHISQ.TEST",
  CONFIDENCE: "CONFIDENCE.NORM",
  "CONFIDENCE.NORM": [
    "Половина доверительного интервала среднего, по нормальному распределению.",
    "Returns half the width of the confidence interval for a mean, based on the normal distribution.",
    { alpha: level },
  ],
  "CONFIDENCE.T": [
    "Половина доверительного интервала среднего, по распределению Стьюдента.",
    "Returns half the width of the confidence interval for a mean, based on Student’s t-distribution.",
    { alpha: level },
  ],
  CORREL: [
    "Насколько два ряда связаны: от −1 до 1.",
    "Returns the correlation coefficient of two data sets, from −1 to 1.",
  ],
  COUNT: ["Сколько ячеек с числами.", "Counts the cells that contain numbers."],
  COUNTA: ["Сколько непустых ячеек.", "Counts the cells that are not empty."],
  COUNTBLANK: ["Сколько пустых ячеек.", "Counts the cells that are empty."],
  COUNTIF: ["Сколько ячеек отвечает условию.", "Counts the cells that meet a condition."],
  COUNTIFS: [
    "Сколько строк отвечает всем условиям.",
    "Counts the rows that meet several conditions.",
    {
      range: [
        "Ячейки, которые проверяются. Все диапазоны одного размера.",
        "The cells to check. All ranges must have the same size.",
      ],
    },
  ],
  COVAR: "COVARIANCE.P",
  "COVARIANCE.P": ["Ковариация двух рядов.", "Returns the covariance of two data sets as entire populations."],
  "COVARIANCE.S": [
    "Ковариация двух рядов, оценённая по выборке.",
    "Returns the covariance of two data sets as samples.",
  ],
  CRITBINOM: "BINOM.INV",
  DEVSQ: ["Сумма квадратов отклонений от среднего.", "Returns the sum of the squared deviations from the mean."],
  "EXPON.DIST": ["Экспоненциальное распределение.", "Returns the exponential distribution."],
  EXPONDIST: "EXPON.DIST",
  "F.DIST": ["F-распределение Фишера.", "Returns the F distribution."],
  "F.DIST.RT": [
    "Вероятность того, что F больше значения.",
    "Returns the right-tailed probability of the F distribution.",
  ],
  "F.INV": [
    "Значение, ниже которого F лежит с данной вероятностью.",
    "Returns the inverse of the left-tailed probability of the F distribution.",
  ],
  "F.INV.RT": [
    "Значение, выше которого F лежит с данной вероятностью.",
    "Returns the inverse of the right-tailed probability of the F distribution.",
  ],
  "F.TEST": [
    "Вероятность того, что дисперсии двух рядов равны.",
    "Returns the two-tailed probability that two data sets have equal variances.",
    { array2: second },
  ],
  FDIST: "F.DIST.RT",
  FINV: "F.INV.RT",
  FISHER: [
    "Преобразование Фишера.",
    "Returns the Fisher transformation of a number.",
    { x: ["Число между −1 и 1.", "A number between −1 and 1."] },
  ],
  FISHERINV: [
    "Обратное преобразование Фишера.",
    "Returns the inverse of the Fisher transformation.",
    { y: ["Преобразованное значение.", "The transformed value."] },
  ],
  FORECAST: "FORECAST.LINEAR",
  "FORECAST.LINEAR": [
    "Предсказывает y по прямой, проведённой через известные точки.",
    "Predicts a y value by linear regression.",
    { x: ["Для какого x предсказать.", "The x value to predict y for."] },
  ],
  FREQUENCY: ["Сколько чисел попало в каждый интервал.", "Counts the values in each interval."],
  FTEST: "F.TEST",
  GAMMA: ["Гамма-функция.", "Returns the gamma function."],
  "GAMMA.DIST": ["Гамма-распределение.", "Returns the gamma distribution."],
  "GAMMA.INV": [
    "Значение, при котором гамма-распределение достигает вероятности.",
    "Returns the inverse of the cumulative gamma distribution.",
  ],
  GAMMADIST: "GAMMA.DIST",
  GAMMAINV: "GAMMA.INV",
  GAMMALN: ["Натуральный логарифм гамма-функции.", "Returns the natural logarithm of the gamma function."],
  "GAMMALN.PRECISE": ["Натуральный логарифм гамма-функции.", "Returns the natural logarithm of the gamma function."],
  GAUSS: [
    "Вероятность попасть между средним и z отклонениями от него.",
    "Returns the probability that a value is between the mean and z standard deviations from it, for a normal distribution.",
  ],
  GEOMEAN: ["Среднее геометрическое.", "Returns the geometric mean."],
  GROWTH: [
    "Предсказывает y по экспоненте, проведённой через известные точки.",
    "Predicts y values by exponential regression.",
    { known_x: xOrCount },
  ],
  HARMEAN: ["Среднее гармоническое.", "Returns the harmonic mean."],
  "HYPGEOM.DIST": [
    "Вероятность числа успехов в выборке без возврата.",
    "Returns the hypergeometric distribution: the probability of a number of successes in a sample drawn without replacement.",
  ],
  HYPGEOMDIST: [
    "Вероятность числа успехов в выборке без возврата. Новая функция — {HYPGEOM.DIST}.",
    "Returns the hypergeometric distribution. Replaced by {HYPGEOM.DIST}.",
  ],
  INTERCEPT: [
    "Где прямая через известные точки пересекает ось y.",
    "Returns the point at which the regression line intersects the y axis.",
  ],
  KURT: ["Эксцесс: насколько острая вершина у распределения.", "Returns the kurtosis of a data set."],
  LARGE: [
    "k-е по величине число.",
    "Returns the k-th largest number.",
    {
      array: arrayOfNumbers,
      k: ["Которое по величине: 1 — самое большое.", "The position from the largest number, which is 1."],
    },
  ],
  LINEST: [
    "Коэффициенты прямой, проведённой через известные точки.",
    "Returns the coefficients of a linear regression.",
    { known_x: xOrCount },
  ],
  LOGEST: [
    "Коэффициенты экспоненты, проведённой через известные точки.",
    "Returns the coefficients of an exponential regression.",
    { known_x: xOrCount },
  ],
  LOGINV: "LOGNORM.INV",
  "LOGNORM.DIST": [
    "Логнормальное распределение.",
    "Returns the lognormal distribution.",
    {
      mean: ["Среднее логарифма.", "The mean of the logarithm."],
      deviation: ["Стандартное отклонение логарифма.", "The standard deviation of the logarithm."],
    },
  ],
  "LOGNORM.INV": [
    "Значение, при котором логнормальное распределение достигает вероятности.",
    "Returns the inverse of the cumulative lognormal distribution.",
    {
      mean: ["Среднее логарифма.", "The mean of the logarithm."],
      deviation: ["Стандартное отклонение логарифма.", "The standard deviation of the logarithm."],
    },
  ],
  LOGNORMDIST: [
    "Накопленная вероятность логнормального распределения. Новая функция — {LOGNORM.DIST}.",
    "Returns the cumulative lognormal distribution. Replaced by {LOGNORM.DIST}.",
    {
      mean: ["Среднее логарифма.", "The mean of the logarithm."],
      deviation: ["Стандартное отклонение логарифма.", "The standard deviation of the logarithm."],
    },
  ],
  MAX: ["Наибольшее число.", "Returns the largest number."],
  MAXA: [
    "Наибольшее значение, где текст считается нулём, а ИСТИНА — единицей.",
    "Returns the largest value. Text counts as 0 and TRUE as 1.",
  ],
  MAXIFS: [
    "Наибольшее число среди ячеек, которые отвечают всем условиям.",
    "Returns the largest number among the cells that meet several conditions.",
    { range: ["Ячейки, которые проверяются, такого же размера.", "The cells to check, of the same size."] },
  ],
  MEDIAN: [
    "Медиана: половина чисел больше неё, половина меньше.",
    "Returns the median, the middle value of the sorted numbers.",
  ],
  MIN: ["Наименьшее число.", "Returns the smallest number."],
  MINA: [
    "Наименьшее значение, где текст считается нулём, а ИСТИНА — единицей.",
    "Returns the smallest value. Text counts as 0 and TRUE as 1.",
  ],
  MINIFS: [
    "Наименьшее число среди ячеек, которые отвечают всем условиям.",
    "Returns the smallest number among the cells that meet several conditions.",
    { range: ["Ячейки, которые проверяются, такого же размера.", "The cells to check, of the same size."] },
  ],
  MODE: "MODE.SNGL",
  "MODE.MULT": ["Все числа, которые встречаются чаще других.", "Returns all numbers that occur most frequently."],
  "MODE.SNGL": ["Число, которое встречается чаще других.", "Returns the number that occurs most frequently."],
  "NEGBINOM.DIST": [
    "Вероятность числа неудач до нужного числа успехов.",
    "Returns the negative binomial distribution: the probability of a number of failures before a given number of successes.",
    { probability: ofSuccess },
  ],
  NEGBINOMDIST: [
    "Вероятность числа неудач до нужного числа успехов. Новая функция — {NEGBINOM.DIST}.",
    "Returns the negative binomial distribution. Replaced by {NEGBINOM.DIST}.",
    { probability: ofSuccess },
  ],
  "NORM.DIST": ["Нормальное распределение.", "Returns the normal distribution."],
  "NORM.INV": [
    "Значение, при котором нормальное распределение достигает вероятности.",
    "Returns the inverse of the cumulative normal distribution.",
  ],
  "NORM.S.DIST": [
    "Нормальное распределение со средним 0 и отклонением 1.",
    "Returns the standard normal distribution, with a mean of 0 and a standard deviation of 1.",
  ],
  "NORM.S.INV": [
    "Значение, при котором нормальное распределение со средним 0 и отклонением 1 достигает вероятности.",
    "Returns the inverse of the cumulative standard normal distribution.",
  ],
  NORMDIST: "NORM.DIST",
  NORMINV: "NORM.INV",
  NORMSDIST: [
    "Накопленная вероятность нормального распределения со средним 0 и отклонением 1.",
    "Returns the cumulative standard normal distribution.",
  ],
  NORMSINV: "NORM.S.INV",
  PEARSON: [
    "Насколько два ряда связаны: от −1 до 1.",
    "Returns the Pearson correlation coefficient of two data sets, from −1 to 1.",
  ],
  PERCENTILE: "PERCENTILE.INC",
  "PERCENTILE.EXC": [
    "Граница, ниже которой лежит данная доля чисел. Крайние доли 0 и 1 не считаются.",
    "Returns the k-th percentile, excluding 0 and 1.",
    { array: arrayOfNumbers, k: part },
  ],
  "PERCENTILE.INC": [
    "Граница, ниже которой лежит данная доля чисел.",
    "Returns the k-th percentile, including 0 and 1.",
    { array: arrayOfNumbers, k: part },
  ],
  PERCENTRANK: "PERCENTRANK.INC",
  "PERCENTRANK.EXC": [
    "Какая доля чисел меньше значения. Крайние доли 0 и 1 не считаются.",
    "Returns the percentage rank of a value, excluding 0 and 1.",
    { array: arrayOfNumbers, digits: digitsKept },
  ],
  "PERCENTRANK.INC": [
    "Какая доля чисел меньше значения.",
    "Returns the percentage rank of a value, including 0 and 1.",
    { array: arrayOfNumbers, digits: digitsKept },
  ],
  PERMUT: [
    "Сколькими способами можно расставить выбранные элементы.",
    "Counts permutations without repetitions.",
    { number: all },
  ],
  PERMUTATIONA: ["То же, если элементы могут повторяться.", "Counts permutations with repetitions.", { number: all }],
  PHI: [
    "Плотность нормального распределения со средним 0 и отклонением 1.",
    "Returns the density of the standard normal distribution.",
  ],
  POISSON: "POISSON.DIST",
  "POISSON.DIST": [
    "Вероятность числа событий, если известно их среднее число.",
    "Returns the Poisson distribution.",
    { x: events, mean: ["Среднее число событий.", "The expected number of events."] },
  ],
  PROB: [
    "Вероятность того, что значение попадёт в границы.",
    "Returns the probability that a value is within limits.",
    {
      x: ["Возможные значения.", "The possible values."],
      upper: [
        "Верхняя граница. Без неё — ровно нижняя.",
        "The upper limit. If omitted, the result is the probability of exactly the lower limit.",
      ],
    },
  ],
  QUARTILE: "QUARTILE.INC",
  "QUARTILE.EXC": [
    "Граница четверти данных. Крайние значения не считаются.",
    "Returns a quartile, excluding 0 and 1.",
    { array: arrayOfNumbers, quart: ["1, 2 или 3.", "1, 2 or 3."] },
  ],
  "QUARTILE.INC": ["Граница четверти данных.", "Returns a quartile, including 0 and 1.", { array: arrayOfNumbers }],
  RANK: "RANK.EQ",
  "RANK.AVG": [
    "Место числа среди других. Равные делят среднее место.",
    "Returns the rank of a number. Equal numbers get their average rank.",
    { reference: arrayOfNumbers, order: rankOrder },
  ],
  "RANK.EQ": [
    "Место числа среди других. Равные получают лучшее место.",
    "Returns the rank of a number. Equal numbers get the highest of their ranks.",
    { reference: arrayOfNumbers, order: rankOrder },
  ],
  RSQ: [
    "Квадрат корреляции: какую часть изменений y объясняет x.",
    "Returns the square of the correlation coefficient.",
  ],
  SKEW: ["Асимметрия распределения, по выборке.", "Returns the skewness of a sample."],
  "SKEW.P": ["Асимметрия распределения всех данных.", "Returns the skewness of an entire population."],
  SLOPE: ["Наклон прямой, проведённой через известные точки.", "Returns the slope of the regression line."],
  SMALL: [
    "k-е число, считая от наименьшего.",
    "Returns the k-th smallest number.",
    {
      array: arrayOfNumbers,
      k: ["Которое по счёту: 1 — самое малое.", "The position from the smallest number, which is 1."],
    },
  ],
  STANDARDIZE: [
    "На сколько стандартных отклонений значение отстоит от среднего.",
    "Returns the number of standard deviations between a value and the mean.",
  ],
  STDEV: "STDEV.S",
  "STDEV.P": ["Стандартное отклонение всех данных.", "Returns the standard deviation of an entire population."],
  "STDEV.S": ["Стандартное отклонение, оценённое по выборке.", "Returns the standard deviation of a sample."],
  STDEVA: [
    "Стандартное отклонение выборки, где текст считается нулём, а ИСТИНА — единицей.",
    "Returns the standard deviation of a sample. Text counts as 0 and TRUE as 1.",
  ],
  STDEVP: "STDEV.P",
  STDEVPA: [
    "Стандартное отклонение всех данных, где текст считается нулём, а ИСТИНА — единицей.",
    "Returns the standard deviation of an entire population. Text counts as 0 and TRUE as 1.",
  ],
  STEYX: [
    "Средняя ошибка предсказания y по прямой.",
    "Returns the standard error of the y values predicted by linear regression.",
  ],
  "T.DIST": ["Распределение Стьюдента.", "Returns Student’s t-distribution."],
  "T.DIST.2T": [
    "Вероятность того, что t дальше от нуля, чем значение.",
    "Returns the two-tailed probability of Student’s t-distribution.",
  ],
  "T.DIST.RT": [
    "Вероятность того, что t больше значения.",
    "Returns the right-tailed probability of Student’s t-distribution.",
  ],
  "T.INV": [
    "Значение, ниже которого t лежит с данной вероятностью.",
    "Returns the inverse of the left-tailed probability of Student’s t-distribution.",
  ],
  "T.INV.2T": [
    "Расстояние от нуля, дальше которого t лежит с данной вероятностью.",
    "Returns the inverse of the two-tailed probability of Student’s t-distribution.",
  ],
  "T.TEST": [
    "Вероятность того, что средние двух рядов равны.",
    "Returns the probability of Student’s t-test that two samples have equal means.",
    { array2: second, type: testType },
  ],
  TDIST: [
    "Вероятность по распределению Стьюдента, с одним хвостом или двумя.",
    "Returns the one-tailed or two-tailed probability of Student’s t-distribution.",
  ],
  TINV: "T.INV.2T",
  TREND: [
    "Предсказывает y по прямой, проведённой через известные точки.",
    "Predicts y values by linear regression.",
    { known_x: xOrCount },
  ],
  TRIMMEAN: [
    "Среднее без крайних значений.",
    "Returns the average without the highest and lowest values.",
    { array: arrayOfNumbers },
  ],
  TTEST: "T.TEST",
  VAR: "VAR.S",
  "VAR.P": ["Дисперсия всех данных.", "Returns the variance of an entire population."],
  "VAR.S": ["Дисперсия, оценённая по выборке.", "Returns the variance of a sample."],
  VARA: [
    "Дисперсия выборки, где текст считается нулём, а ИСТИНА — единицей.",
    "Returns the variance of a sample. Text counts as 0 and TRUE as 1.",
  ],
  VARP: "VAR.P",
  VARPA: [
    "Дисперсия всех данных, где текст считается нулём, а ИСТИНА — единицей.",
    "Returns the variance of an entire population. Text counts as 0 and TRUE as 1.",
  ],
  WEIBULL: "WEIBULL.DIST",
  "WEIBULL.DIST": ["Распределение Вейбулла.", "Returns the Weibull distribution."],
  "Z.TEST": [
    "Вероятность того, что среднее больше, чем у данных.",
    "Returns the one-tailed probability of a z-test.",
    { array: arrayOfNumbers, x: tested },
  ],
  ZTEST: "Z.TEST",
};
