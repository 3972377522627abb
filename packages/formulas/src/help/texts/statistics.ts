/*
 * Holds the help wording for statistical spreadsheet functions, in Russian and English. The table
 * maps a function name either to a pair of texts, Russian first, with an optional record of
 * argument texts as a third element, or to a bare string that is another key of the same table.
 * Constants above it hold argument texts, which entries pick up under their own argument names.
 * The table reads them while the module loads, so they must be declared before it, or loading
 * would throw a ReferenceError. Nothing is computed here, and the one import is of a type, so it
 * is gone at run time.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * The order inside the pair is the rule for all texts here: index 0 is Russian, index 1 is
 * English. Swapping them would still compile, as both are strings. The constant goes under
 * different argument names, as array in LARGE or PERCENTILE.INC and as reference in RANK.EQ, so
 * the wording has to suit both uses and shouldn’t name a function.
 */
const arrayOfNumbers = ["Диапазон с числами.", "A range with numbers."] as const;
/**
 * Serves k in both PERCENTILE functions. LARGE and SMALL also have an argument k, but there it is
 * a position such as 1, 2 or 3, so they carry their own text and must not be given this one. The
 * Russian example has a decimal comma, 0,9, and the English one a point, 0.9; keep that difference
 * when the number changes. That 0 and 1 themselves are left out is said by PERCENTILE.EXC in its
 * description, which lets both functions share this text.
 */
const part = [
  "Доля от 0 до 1: 0,9 — граница, ниже которой 90% данных.",
  "A part from 0 to 1: 0.9 for the limit that 90% of the data lie below.",
] as const;
/**
 * Goes with the digits argument of both PERCENTRANK functions. The default is part of the wording
 * in both languages, so a different default in the calculation means editing both strings. As an
 * example, a rank of one third shows as 0.333 with the default of 3, and as 0.33 when 2 is given.
 */
const digitsKept = [
  "Сколько значащих цифр в ответе. Без него — 3.",
  "How many digits the answer has; 3 if left out.",
] as const;
/**
 * Shared by RANK.EQ and RANK.AVG, and reached from RANK too, since that name points at RANK.EQ.
 * Among 10, 20 and 30, the number 30 has place 1 when the order is 0 or left out, and place 3 when
 * it is 1 or another number that isn’t 0. The two functions differ only in how they treat equal
 * numbers, which their own descriptions explain, so this text says nothing of ties.
 */
const rankOrder = [
  "0 — место сверху, от большего; не 0 — снизу. Без него — 0.",
  "0 to count from the largest, not 0 from the smallest; 0 if left out.",
] as const;
/**
 * Used under probability by the binomial and negative binomial entries. It is about a single
 * trial, not about the result of the whole series: for a fair coin it is 0.5 however many throws
 * there are. BINOM.INV takes a second probability under alpha, so the words for one trial are what
 * keeps the two apart.
 */
const ofSuccess = ["Вероятность успеха в одном испытании.", "The probability of success in one trial."] as const;
/**
 * For alpha in the two CONFIDENCE functions only. The value is what remains after the confidence
 * is taken from 1, so 0.05 gives 1 − 0.05 = 0.95, or 95%, and 99% would need 0.01. BINOM.INV has
 * an argument of the same name with another meaning, so don’t attach this text by the name alpha
 * alone.
 */
const level = [
  "Уровень значимости: 0,05 — для доверия 95%.",
  "The level of significance: 0.05 for a confidence of 95%.",
] as const;
/**
 * Describes alpha in BINOM.INV, where it is a cumulative probability that the answer has to reach.
 * With two trials and a success probability of 0.5, the chances of at most 0, 1 and 2 successes
 * are 0.25, 0.75 and 1. A limit of 0.5 is first reached at 1, so 1 is the answer. CRITBINOM gets
 * the same text by pointing at BINOM.INV.
 */
const limit = ["Вероятность, которую нужно достичь.", "The probability to reach."] as const;
/**
 * The codes for the type argument of T.TEST, which TTEST shares by its reference. The numbers are
 * what a user types into the formula, so they must stay tied to their meanings in both languages;
 * reordering the list for style would mislead. A paired test compares values two by two, so code 1
 * suits only sets of equal length.
 */
const testType = [
  "1 — парный, 2 — с равными дисперсиями, 3 — с разными.",
  "1 paired, 2 with equal variances, 3 with unequal ones.",
] as const;
/**
 * Stands for x in POISSON.DIST, beside a separate text for the mean. The two are easy to mix up: x
 * is the number whose probability is wanted, the mean is what is expected on average. With a mean
 * of 2, the probability of exactly 0 events is e to the power −2, about 0.135.
 */
const events = ["Число событий.", "The number of events."] as const;
/**
 * The size of the whole set, not of the part that is chosen, for number in PERMUT and
 * PERMUTATIONA. Choosing 2 of 3 items in order gives 3 · 2 = 6 ways without repeats and 3 · 3 = 9
 * with them. The text holds for both, as repeats are covered by the descriptions.
 */
const all = ["Сколько всего элементов.", "How many items there are."] as const;
/**
 * Belongs to x in Z.TEST. The name x means something else in nearly every entry that describes it:
 * a number between −1 and 1 in FISHER, the point to predict for in FORECAST.LINEAR, the possible
 * values in PROB. That is why argument texts hang on the single entry and not on the argument name
 * across the table.
 */
const tested = ["Значение, которое проверяется.", "The value to test."] as const;

/**
 * For known_x in the four functions that fit a curve and may do without x: GROWTH, LINEST, LOGEST
 * and TREND. Left out, the x values are the positions of the y values. So y values 5, 7 and 9 are
 * taken as the points (1, 5), (2, 7) and (3, 9), which gives a line with the slope 2 that meets
 * the y axis at 3.
 */
const xOrCount = [
  "Известные значения x. Без них — 1, 2, 3 и так далее.",
  "The known x values; 1, 2, 3 and so on if left out.",
] as const;
/**
 * Used for array2 in F.TEST and T.TEST. Neither entry has a text for the first set, so this table
 * supplies words for the second one only.
 */
const second = ["Второй ряд чисел.", "The second set of numbers."] as const;

/**
 * A bare string must be a key with texts of its own; here each one leads there in a single step,
 * as BETAINV does to BETA.INV. Old names get their own texts where the newer function isn’t the
 * same: BETADIST is cumulative, while BETA.DIST is described as the distribution in general.
 * Braces, as in {BETA.DIST}, mark a function name inside a text, and need an existing key and the
 * same spelling in both languages. Names with a dot need quotes. PERMUTATIONA says “the same”, so
 * it leans on the text of PERMUT; change them together.
 */
export const statistics: HelpTexts = {
  AVEDEV: ["Среднее отклонение чисел от их среднего.", "How far numbers lie from their average, on average."],
  AVERAGE: ["Среднее арифметическое.", "The average of numbers."],
  AVERAGEA: [
    "Среднее, где текст считается нулём, а ИСТИНА — единицей.",
    "The average, in which text counts as 0 and TRUE as 1.",
  ],
  AVERAGEIF: ["Среднее ячеек, которые отвечают условию.", "The average of the cells that meet a condition."],
  AVERAGEIFS: [
    "Среднее ячеек, которые отвечают всем условиям.",
    "The average of the cells that meet several conditions.",
    {
      average_range: ["Ячейки, среднее которых нужно найти.", "The cells to average."],
      range: ["Ячейки, которые проверяются, такого же размера.", "The cells to check, of the same size."],
    },
  ],
  "BETA.DIST": ["Бета-распределение.", "The beta distribution."],
  "BETA.INV": [
    "Значение, при котором бета-распределение достигает вероятности.",
    "The value at which the beta distribution reaches a probability.",
  ],
  BETADIST: [
    "Накопленная вероятность бета-распределения. Новая функция — {BETA.DIST}.",
    "The cumulative beta distribution. {BETA.DIST} is newer.",
  ],
  BETAINV: "BETA.INV",
  "BINOM.DIST": [
    "Вероятность числа успехов в серии испытаний.",
    "The probability of a number of successes in some trials.",
    { probability: ofSuccess },
  ],
  "BINOM.DIST.RANGE": [
    "Вероятность того, что число успехов попадёт в границы.",
    "The probability that the number of successes lies within limits.",
    { probability: ofSuccess },
  ],
  "BINOM.INV": [
    "Наименьшее число успехов, при котором достигается вероятность.",
    "The smallest number of successes that reaches a probability.",
    { probability: ofSuccess, alpha: limit },
  ],
  BINOMDIST: "BINOM.DIST",
  CHIDIST: "CHISQ.DIST.RT",
  CHIINV: "CHISQ.INV.RT",
  "CHISQ.DIST": ["Распределение хи-квадрат.", "The chi-squared distribution."],
  "CHISQ.DIST.RT": [
    "Вероятность того, что хи-квадрат больше значения.",
    "The probability that chi-squared is above a value.",
  ],
  "CHISQ.INV": [
    "Значение, ниже которого хи-квадрат лежит с данной вероятностью.",
    "The value that chi-squared lies below with a probability.",
  ],
  "CHISQ.INV.RT": [
    "Значение, выше которого хи-квадрат лежит с данной вероятностью.",
    "The value that chi-squared lies above with a probability.",
  ],
  "CHISQ.TEST": [
    "Проверяет хи-квадратом, отвечают ли данные ожиданиям.",
    "Tests by chi-squared whether data are as expected.",
  ],
  CHITEST: "CHISQ.TEST",
  CONFIDENCE: "CONFIDENCE.NORM",
  "CONFIDENCE.NORM": [
    "Половина доверительного интервала среднего, по нормальному распределению.",
    "Half the confidence interval of a mean, by the normal distribution.",
    { alpha: level },
  ],
  "CONFIDENCE.T": [
    "Половина доверительного интервала среднего, по распределению Стьюдента.",
    "Half the confidence interval of a mean, by Student’s distribution.",
    { alpha: level },
  ],
  CORREL: ["Насколько два ряда связаны: от −1 до 1.", "How much two sets go together, from −1 to 1."],
  COUNT: ["Сколько ячеек с числами.", "How many cells have numbers."],
  COUNTA: ["Сколько непустых ячеек.", "How many cells aren’t empty."],
  COUNTBLANK: ["Сколько пустых ячеек.", "How many cells are empty."],
  COUNTIF: ["Сколько ячеек отвечает условию.", "How many cells meet a condition."],
  COUNTIFS: [
    "Сколько строк отвечает всем условиям.",
    "How many rows meet several conditions.",
    {
      range: [
        "Ячейки, которые проверяются. Все диапазоны одного размера.",
        "The cells to check. All ranges have the same size.",
      ],
    },
  ],
  COVAR: "COVARIANCE.P",
  "COVARIANCE.P": ["Ковариация двух рядов.", "The covariance of two sets."],
  "COVARIANCE.S": ["Ковариация двух рядов, оценённая по выборке.", "The covariance of two sets that are samples."],
  CRITBINOM: "BINOM.INV",
  DEVSQ: ["Сумма квадратов отклонений от среднего.", "The sum of squared deviations from the average."],
  "EXPON.DIST": ["Экспоненциальное распределение.", "The exponential distribution."],
  EXPONDIST: "EXPON.DIST",
  "F.DIST": ["F-распределение Фишера.", "The F distribution."],
  "F.DIST.RT": ["Вероятность того, что F больше значения.", "The probability that F is above a value."],
  "F.INV": [
    "Значение, ниже которого F лежит с данной вероятностью.",
    "The value that F lies below with a probability.",
  ],
  "F.INV.RT": [
    "Значение, выше которого F лежит с данной вероятностью.",
    "The value that F lies above with a probability.",
  ],
  "F.TEST": [
    "Вероятность того, что дисперсии двух рядов равны.",
    "The probability that two sets have the same variance.",
    { array2: second },
  ],
  FDIST: "F.DIST.RT",
  FINV: "F.INV.RT",
  FISHER: [
    "Преобразование Фишера.",
    "The Fisher transformation.",
    { x: ["Число между −1 и 1.", "A number between −1 and 1."] },
  ],
  FISHERINV: [
    "Обратное преобразование Фишера.",
    "The inverse of the Fisher transformation.",
    { y: ["Преобразованное значение.", "The transformed value."] },
  ],
  FORECAST: "FORECAST.LINEAR",
  "FORECAST.LINEAR": [
    "Предсказывает y по прямой, проведённой через известные точки.",
    "Predicts y by a straight line through known points.",
    { x: ["Для какого x предсказать.", "The x to predict for."] },
  ],
  FREQUENCY: ["Сколько чисел попало в каждый интервал.", "How many numbers lie in each interval."],
  FTEST: "F.TEST",
  GAMMA: ["Гамма-функция.", "The gamma function."],
  "GAMMA.DIST": ["Гамма-распределение.", "The gamma distribution."],
  "GAMMA.INV": [
    "Значение, при котором гамма-распределение достигает вероятности.",
    "The value at which the gamma distribution reaches a probability.",
  ],
  GAMMADIST: "GAMMA.DIST",
  GAMMAINV: "GAMMA.INV",
  GAMMALN: ["Натуральный логарифм гамма-функции.", "The natural logarithm of the gamma function."],
  "GAMMALN.PRECISE": ["Натуральный логарифм гамма-функции.", "The natural logarithm of the gamma function."],
  GAUSS: [
    "Вероятность попасть между средним и z отклонениями от него.",
    "The probability of lying between the mean and z deviations from it.",
  ],
  GEOMEAN: ["Среднее геометрическое.", "The geometric mean."],
  GROWTH: [
    "Предсказывает y по экспоненте, проведённой через известные точки.",
    "Predicts y by an exponential curve through known points.",
    { known_x: xOrCount },
  ],
  HARMEAN: ["Среднее гармоническое.", "The harmonic mean."],
  "HYPGEOM.DIST": [
    "Вероятность числа успехов в выборке без возврата.",
    "The probability of a number of successes in a sample drawn without putting back.",
  ],
  HYPGEOMDIST: [
    "Вероятность числа успехов в выборке без возврата. Новая функция — {HYPGEOM.DIST}.",
    "The probability of a number of successes in a sample. {HYPGEOM.DIST} is newer.",
  ],
  INTERCEPT: [
    "Где прямая через известные точки пересекает ось y.",
    "Where the straight line through known points meets the y axis.",
  ],
  KURT: [
    "Эксцесс: насколько острая вершина у распределения.",
    "The kurtosis: how sharp the peak of a distribution is.",
  ],
  LARGE: [
    "k-е по величине число.",
    "The k-th largest number.",
    { array: arrayOfNumbers, k: ["Которое по величине: 1 — самое большое.", "Which one: 1 is the largest."] },
  ],
  LINEST: [
    "Коэффициенты прямой, проведённой через известные точки.",
    "The coefficients of a straight line through known points.",
    { known_x: xOrCount },
  ],
  LOGEST: [
    "Коэффициенты экспоненты, проведённой через известные точки.",
    "The coefficients of an exponential curve through known points.",
    { known_x: xOrCount },
  ],
  LOGINV: "LOGNORM.INV",
  "LOGNORM.DIST": [
    "Логнормальное распределение.",
    "The lognormal distribution.",
    {
      mean: ["Среднее логарифма.", "The mean of the logarithm."],
      deviation: ["Стандартное отклонение логарифма.", "The standard deviation of the logarithm."],
    },
  ],
  "LOGNORM.INV": [
    "Значение, при котором логнормальное распределение достигает вероятности.",
    "The value at which the lognormal distribution reaches a probability.",
    {
      mean: ["Среднее логарифма.", "The mean of the logarithm."],
      deviation: ["Стандартное отклонение логарифма.", "The standard deviation of the logarithm."],
    },
  ],
  LOGNORMDIST: [
    "Накопленная вероятность логнормального распределения. Новая функция — {LOGNORM.DIST}.",
    "The cumulative lognormal distribution. {LOGNORM.DIST} is newer.",
    {
      mean: ["Среднее логарифма.", "The mean of the logarithm."],
      deviation: ["Стандартное отклонение логарифма.", "The standard deviation of the logarithm."],
    },
  ],
  MAX: ["Наибольшее число.", "The largest number."],
  MAXA: [
    "Наибольшее значение, где текст считается нулём, а ИСТИНА — единицей.",
    "The largest value, in which text counts as 0 and TRUE as 1.",
  ],
  MAXIFS: [
    "Наибольшее число среди ячеек, которые отвечают всем условиям.",
    "The largest number of the cells that meet several conditions.",
    { range: ["Ячейки, которые проверяются, такого же размера.", "The cells to check, of the same size."] },
  ],
  MEDIAN: [
    "Медиана: половина чисел больше неё, половина меньше.",
    "The median: half the numbers are above it, and half below.",
  ],
  MIN: ["Наименьшее число.", "The smallest number."],
  MINA: [
    "Наименьшее значение, где текст считается нулём, а ИСТИНА — единицей.",
    "The smallest value, in which text counts as 0 and TRUE as 1.",
  ],
  MINIFS: [
    "Наименьшее число среди ячеек, которые отвечают всем условиям.",
    "The smallest number of the cells that meet several conditions.",
    { range: ["Ячейки, которые проверяются, такого же размера.", "The cells to check, of the same size."] },
  ],
  MODE: "MODE.SNGL",
  "MODE.MULT": ["Все числа, которые встречаются чаще других.", "All the numbers that occur most often."],
  "MODE.SNGL": ["Число, которое встречается чаще других.", "The number that occurs most often."],
  "NEGBINOM.DIST": [
    "Вероятность числа неудач до нужного числа успехов.",
    "The probability of a number of failures before so many successes.",
    { probability: ofSuccess },
  ],
  NEGBINOMDIST: [
    "Вероятность числа неудач до нужного числа успехов. Новая функция — {NEGBINOM.DIST}.",
    "The probability of a number of failures before so many successes. {NEGBINOM.DIST} is newer.",
    { probability: ofSuccess },
  ],
  "NORM.DIST": ["Нормальное распределение.", "The normal distribution."],
  "NORM.INV": [
    "Значение, при котором нормальное распределение достигает вероятности.",
    "The value at which the normal distribution reaches a probability.",
  ],
  "NORM.S.DIST": [
    "Нормальное распределение со средним 0 и отклонением 1.",
    "The normal distribution with the mean 0 and the deviation 1.",
  ],
  "NORM.S.INV": [
    "Значение, при котором нормальное распределение со средним 0 и отклонением 1 достигает вероятности.",
    "The value at which the normal distribution with the mean 0 and the deviation 1 reaches a probability.",
  ],
  NORMDIST: "NORM.DIST",
  NORMINV: "NORM.INV",
  NORMSDIST: [
    "Накопленная вероятность нормального распределения со средним 0 и отклонением 1.",
    "The cumulative normal distribution with the mean 0 and the deviation 1.",
  ],
  NORMSINV: "NORM.S.INV",
  PEARSON: ["Насколько два ряда связаны: от −1 до 1.", "How much two sets go together, from −1 to 1."],
  PERCENTILE: "PERCENTILE.INC",
  "PERCENTILE.EXC": [
    "Граница, ниже которой лежит данная доля чисел. Крайние доли 0 и 1 не считаются.",
    "The limit that a part of the numbers lies below, without the ends 0 and 1.",
    { array: arrayOfNumbers, k: part },
  ],
  "PERCENTILE.INC": [
    "Граница, ниже которой лежит данная доля чисел.",
    "The limit that a part of the numbers lies below.",
    { array: arrayOfNumbers, k: part },
  ],
  PERCENTRANK: "PERCENTRANK.INC",
  "PERCENTRANK.EXC": [
    "Какая доля чисел меньше значения. Крайние доли 0 и 1 не считаются.",
    "The part of the numbers below a value, without the ends 0 and 1.",
    { array: arrayOfNumbers, digits: digitsKept },
  ],
  "PERCENTRANK.INC": [
    "Какая доля чисел меньше значения.",
    "The part of the numbers below a value.",
    { array: arrayOfNumbers, digits: digitsKept },
  ],
  PERMUT: [
    "Сколькими способами можно расставить выбранные элементы.",
    "In how many ways items can be chosen in order.",
    { number: all },
  ],
  PERMUTATIONA: [
    "То же, если элементы могут повторяться.",
    "The same where items can be chosen again.",
    { number: all },
  ],
  PHI: [
    "Плотность нормального распределения со средним 0 и отклонением 1.",
    "The density of the normal distribution with the mean 0 and the deviation 1.",
  ],
  POISSON: "POISSON.DIST",
  "POISSON.DIST": [
    "Вероятность числа событий, если известно их среднее число.",
    "The probability of a number of events that has a known mean.",
    { x: events, mean: ["Среднее число событий.", "The mean number of events."] },
  ],
  PROB: [
    "Вероятность того, что значение попадёт в границы.",
    "The probability that a value lies within limits.",
    {
      x: ["Возможные значения.", "The possible values."],
      upper: ["Верхняя граница. Без неё — ровно нижняя.", "The upper limit. Without it, exactly the lower one."],
    },
  ],
  QUARTILE: "QUARTILE.INC",
  "QUARTILE.EXC": [
    "Граница четверти данных. Крайние значения не считаются.",
    "The limit of a quarter of the data, without the ends.",
    { array: arrayOfNumbers, quart: ["1, 2 или 3.", "1, 2 or 3."] },
  ],
  "QUARTILE.INC": ["Граница четверти данных.", "The limit of a quarter of the data.", { array: arrayOfNumbers }],
  RANK: "RANK.EQ",
  "RANK.AVG": [
    "Место числа среди других. Равные делят среднее место.",
    "The place of a number among others. Equal ones share their average place.",
    { reference: arrayOfNumbers, order: rankOrder },
  ],
  "RANK.EQ": [
    "Место числа среди других. Равные получают лучшее место.",
    "The place of a number among others. Equal ones get the best place.",
    { reference: arrayOfNumbers, order: rankOrder },
  ],
  RSQ: [
    "Квадрат корреляции: какую часть изменений y объясняет x.",
    "The square of the correlation: how much of y is explained by x.",
  ],
  SKEW: ["Асимметрия распределения, по выборке.", "How lopsided a distribution is, by a sample."],
  "SKEW.P": ["Асимметрия распределения всех данных.", "How lopsided the distribution of all data is."],
  SLOPE: ["Наклон прямой, проведённой через известные точки.", "The slope of a straight line through known points."],
  SMALL: [
    "k-е число, считая от наименьшего.",
    "The k-th smallest number.",
    { array: arrayOfNumbers, k: ["Которое по счёту: 1 — самое малое.", "Which one: 1 is the smallest."] },
  ],
  STANDARDIZE: [
    "На сколько стандартных отклонений значение отстоит от среднего.",
    "How many standard deviations a value lies from the mean.",
  ],
  STDEV: "STDEV.S",
  "STDEV.P": ["Стандартное отклонение всех данных.", "The standard deviation of all data."],
  "STDEV.S": ["Стандартное отклонение, оценённое по выборке.", "The standard deviation of a sample."],
  STDEVA: [
    "Стандартное отклонение выборки, где текст считается нулём, а ИСТИНА — единицей.",
    "The standard deviation of a sample, in which text counts as 0 and TRUE as 1.",
  ],
  STDEVP: "STDEV.P",
  STDEVPA: [
    "Стандартное отклонение всех данных, где текст считается нулём, а ИСТИНА — единицей.",
    "The standard deviation of all data, in which text counts as 0 and TRUE as 1.",
  ],
  STEYX: ["Средняя ошибка предсказания y по прямой.", "The standard error of y predicted by a straight line."],
  "T.DIST": ["Распределение Стьюдента.", "Student’s distribution."],
  "T.DIST.2T": [
    "Вероятность того, что t дальше от нуля, чем значение.",
    "The probability that t lies farther from zero than a value.",
  ],
  "T.DIST.RT": ["Вероятность того, что t больше значения.", "The probability that t is above a value."],
  "T.INV": [
    "Значение, ниже которого t лежит с данной вероятностью.",
    "The value that t lies below with a probability.",
  ],
  "T.INV.2T": [
    "Расстояние от нуля, дальше которого t лежит с данной вероятностью.",
    "The distance from zero that t lies beyond with a probability.",
  ],
  "T.TEST": [
    "Вероятность того, что средние двух рядов равны.",
    "The probability that two sets have the same mean.",
    { array2: second, type: testType },
  ],
  TDIST: [
    "Вероятность по распределению Стьюдента, с одним хвостом или двумя.",
    "The probability by Student’s distribution, with one tail or both.",
  ],
  TINV: "T.INV.2T",
  TREND: [
    "Предсказывает y по прямой, проведённой через известные точки.",
    "Predicts y by a straight line through known points.",
    { known_x: xOrCount },
  ],
  TRIMMEAN: ["Среднее без крайних значений.", "The average without the ends of the data.", { array: arrayOfNumbers }],
  TTEST: "T.TEST",
  VAR: "VAR.S",
  "VAR.P": ["Дисперсия всех данных.", "The variance of all data."],
  "VAR.S": ["Дисперсия, оценённая по выборке.", "The variance of a sample."],
  VARA: [
    "Дисперсия выборки, где текст считается нулём, а ИСТИНА — единицей.",
    "The variance of a sample, in which text counts as 0 and TRUE as 1.",
  ],
  VARP: "VAR.P",
  VARPA: [
    "Дисперсия всех данных, где текст считается нулём, а ИСТИНА — единицей.",
    "The variance of all data, in which text counts as 0 and TRUE as 1.",
  ],
  WEIBULL: "WEIBULL.DIST",
  "WEIBULL.DIST": ["Распределение Вейбулла.", "The Weibull distribution."],
  "Z.TEST": [
    "Вероятность того, что среднее больше, чем у данных.",
    "The probability that the mean is above that of the data.",
    { array: arrayOfNumbers, x: tested },
  ],
  ZTEST: "Z.TEST",
};
