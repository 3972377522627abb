/*
 * Describes the financial functions in Russian and in English: securities, loans, savings,
 * depreciation and the value of payments over time. An entry has the Russian text, the English
 * text and, if needed, pairs for single parameters by name. Those pairs matter most here, since
 * one name means different things: `rate` is a coupon rate for a bond, a rate of depreciation for
 * an asset and a yearly rate in XNPV. Pairs that several entries need are constants above the
 * table, so that a change of wording reaches all of them at once.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * Used as `rate` by securities that pay interest, where the yield is a separate figure. It is the
 * rate for a whole year, whatever the number of payments: 6% on a par value of 100 with two
 * coupons a year is 3 for each coupon. `as const` keeps the pair a readonly tuple of two strings;
 * without it TypeScript would infer `string[]`, which no longer tells that there are exactly two,
 * Russian first.
 */
const yearlyRate = ["Годовая купонная ставка.", "The yearly coupon rate."] as const;
/**
 * Used as `rate` by AMORDEGRC and AMORLINC, where it is the share of the cost written off in a
 * full year and has nothing to do with interest. At 15%, an asset that cost 1000 loses 150 in a
 * full year by the linear AMORLINC. Both entries also count `period` from 0, so the first period
 * is 0 and not 1.
 */
const assetYear = ["Годовая норма амортизации.", "The yearly rate of depreciation."] as const;
/**
 * Used as `periods` by EFFECT and NOMINAL, which undo each other, so both must mean the same count
 * within one year and not over the whole term. A nominal 12% with 12 periods is 1% a month, and
 * EFFECT gives 1.01^12 − 1, about 12.68%; NOMINAL leads from there back to 12%.
 */
const allPeriods = ["Сколько периодов начисления в году.", "How many times a year interest is compounded."] as const;

/**
 * Where periods start differs, so the texts say it: CUMIPMT and CUMPRINC count from 1, but ISPMT
 * from 0. For a loan of 1000 over 4 periods at 10%, the interest in ISPMT is 100 in period 0 and
 * 75 in period 1. NPV discounts even its first payment, so a single 110 at 10% is worth 100, while
 * XNPV values payments on the date of the first. In ACCRINTM, `settlement` is described as the
 * date of maturity, because the interest is paid then. PDURATION and RRI share the text of
 * `future_value`: 100 reaches 121 in 2 periods at 10%.
 */
export const financial: HelpTexts = {
  ACCRINT: [
    "Проценты, накопленные по бумаге с периодической выплатой.",
    "The interest accrued on a security that pays regularly.",
    { rate: yearlyRate },
  ],
  ACCRINTM: [
    "Проценты по бумаге, которая платит их при погашении.",
    "The interest on a security that pays it at maturity.",
    { rate: yearlyRate, settlement: ["Дата погашения.", "The date of maturity."] },
  ],
  AMORDEGRC: [
    "Амортизация за период по французскому методу, ускоренная.",
    "The depreciation of a period by the French method, at a growing rate.",
    { rate: assetYear, period: ["Номер периода, считая с 0.", "The number of the period, from 0."] },
  ],
  AMORLINC: [
    "Амортизация за период по французскому методу, равномерная.",
    "The depreciation of a period by the French method, in equal parts.",
    { rate: assetYear, period: ["Номер периода, считая с 0.", "The number of the period, from 0."] },
  ],
  COUPDAYBS: [
    "Дней от начала купонного периода до покупки.",
    "The days from the start of the coupon period to the purchase.",
  ],
  COUPDAYS: ["Дней в купонном периоде, на который пришлась покупка.", "The days in the coupon period of the purchase."],
  COUPDAYSNC: ["Дней от покупки до следующего купона.", "The days from the purchase to the next coupon."],
  COUPNCD: ["Дата следующего купона после покупки.", "The date of the next coupon after the purchase."],
  COUPNUM: ["Сколько купонов осталось до погашения.", "How many coupons are left until maturity."],
  COUPPCD: ["Дата последнего купона перед покупкой.", "The date of the last coupon before the purchase."],
  CUMIPMT: [
    "Проценты, выплаченные по займу между двумя периодами.",
    "The interest paid on a loan from one period to another.",
    {
      start: ["Первый период, считая с 1.", "The first period, from 1."],
      end: ["Последний период.", "The last period."],
    },
  ],
  CUMPRINC: [
    "Часть займа, погашенная между двумя периодами.",
    "What is paid back of a loan from one period to another.",
    {
      start: ["Первый период, считая с 1.", "The first period, from 1."],
      end: ["Последний период.", "The last period."],
    },
  ],
  DB: [
    "Амортизация за период с постоянной нормой от остатка.",
    "The depreciation of a period at a fixed rate of what is left.",
    { month: ["Месяцев в первом году. Без него — 12.", "The months of the first year; 12 if left out."] },
  ],
  DDB: [
    "Амортизация за период, ускоренная в несколько раз.",
    "The depreciation of a period at a multiple of the plain rate.",
  ],
  DISC: ["Учётная ставка бумаги, купленной со скидкой.", "The discount rate of a security."],
  DOLLARDE: ["Цена с простой дробью как десятичное число.", "A price with a fraction as a decimal number."],
  DOLLARFR: ["Десятичное число как цена с простой дробью.", "A decimal number as a price with a fraction."],
  DURATION: ["Дюрация: средний срок выплат в годах.", "The duration: the average time to the payments, in years."],
  EFFECT: [
    "Эффективная годовая ставка, с процентами на проценты.",
    "The yearly rate with compound interest.",
    { periods: allPeriods },
  ],
  FV: [
    "Сколько накопится при равных выплатах.",
    "What equal payments add up to with interest.",
    { present_value: ["Сумма на начало. Без неё — 0.", "The sum at the start; 0 if left out."] },
  ],
  FVSCHEDULE: ["Сколько накопится при меняющейся ставке.", "What a sum grows to with changing rates."],
  INTRATE: [
    "Доход бумаги без купонов, в долях вложенного за год.",
    "The yearly interest rate of a security without coupons.",
    { redemption: ["Сколько выплатят при погашении.", "What is paid back at maturity."] },
  ],
  IPMT: ["Проценты в одной из равных выплат.", "The interest within one of equal payments."],
  IRR: ["Внутренняя норма доходности равномерных платежей.", "The internal rate of return of regular payments."],
  ISPMT: [
    "Проценты за период, если долг гасится равными долями.",
    "The interest of a period if a loan is paid back in equal parts.",
    { period: ["Номер периода, считая с 0.", "The number of the period, from 0."] },
  ],
  MDURATION: [
    "Модифицированная дюрация: насколько цена зависит от ставки.",
    "The modified duration: how much the price depends on the yield.",
  ],
  MIRR: [
    "Внутренняя норма доходности с разными ставками займа и вложения.",
    "The internal rate of return with different rates for money paid and earned.",
  ],
  NOMINAL: [
    "Номинальная годовая ставка, без процентов на проценты.",
    "The yearly rate without compound interest.",
    { periods: allPeriods },
  ],
  NPER: [
    "Сколько периодов нужно, чтобы выплатить или накопить сумму.",
    "How many periods it takes to pay back or save a sum.",
  ],
  NPV: [
    "Сегодняшняя стоимость будущих платежей. Первый — в конце первого периода.",
    "What future payments are worth today. The first comes at the end of the first period.",
    { value: ["Платежи по порядку: расходы со знаком минус.", "The payments in order: what is paid out is negative."] },
  ],
  ODDFPRICE: [
    "Цена бумаги с неполным первым купонным периодом.",
    "The price of a security with an odd first period.",
    { rate: yearlyRate },
  ],
  ODDFYIELD: [
    "Доходность бумаги с неполным первым купонным периодом.",
    "The yield of a security with an odd first period.",
    { rate: yearlyRate },
  ],
  ODDLPRICE: [
    "Цена бумаги с неполным последним купонным периодом.",
    "The price of a security with an odd last period.",
    { rate: yearlyRate },
  ],
  ODDLYIELD: [
    "Доходность бумаги с неполным последним купонным периодом.",
    "The yield of a security with an odd last period.",
    { rate: yearlyRate },
  ],
  PDURATION: [
    "Сколько периодов нужно вкладу, чтобы вырасти до суммы.",
    "How many periods a deposit needs to grow to a sum.",
    { future_value: ["Сколько должно накопиться.", "What it should grow to."] },
  ],
  PMT: ["Размер одной из равных выплат по займу.", "One of the equal payments of a loan."],
  PPMT: ["Часть долга в одной из равных выплат.", "What one of equal payments pays back of a loan."],
  PRICE: [
    "Цена бумаги с купонами за 100 единиц номинала.",
    "The price of a security with coupons for 100 of par value.",
    { rate: yearlyRate },
  ],
  PRICEDISC: [
    "Цена бумаги со скидкой за 100 единиц номинала.",
    "The price of a discounted security for 100 of par value.",
  ],
  PRICEMAT: [
    "Цена бумаги, которая платит проценты при погашении.",
    "The price of a security that pays interest at maturity.",
    { rate: yearlyRate },
  ],
  PV: ["Сколько сегодня стоят равные выплаты в будущем.", "What equal payments in the future are worth today."],
  RATE: ["Процентная ставка за период при равных выплатах.", "The interest rate of a period with equal payments."],
  RECEIVED: ["Сколько выплатят при погашении бумаги без купонов.", "What a security without coupons pays at maturity."],
  RRI: [
    "Ставка, при которой сумма вырастет до другой.",
    "The rate at which one sum grows to another.",
    { future_value: ["Сколько должно накопиться.", "What it should grow to."] },
  ],
  SLN: ["Амортизация за один период, равными частями.", "The depreciation of one period, in equal parts."],
  SYD: ["Амортизация за период по сумме чисел лет.", "The depreciation of a period by the sum of the years’ digits."],
  TBILLEQ: [
    "Доходность казначейского векселя, как у облигации.",
    "The yield of a treasury bill, counted as for a bond.",
  ],
  TBILLPRICE: [
    "Цена казначейского векселя за 100 единиц номинала.",
    "The price of a treasury bill for 100 of par value.",
  ],
  TBILLYIELD: ["Доходность казначейского векселя.", "The yield of a treasury bill."],
  VDB: [
    "Амортизация за любой срок, ускоренная, с переходом на линейную.",
    "The depreciation of any span at a faster rate, which turns into equal parts.",
    {
      start: ["Начало срока, в периодах.", "The start of the span, in periods."],
      end: ["Конец срока, в периодах.", "The end of the span, in periods."],
    },
  ],
  XIRR: ["Внутренняя норма доходности платежей с датами.", "The internal rate of return of payments on dates."],
  XNPV: [
    "Сегодняшняя стоимость платежей с датами.",
    "What payments on dates are worth on the first of them.",
    { rate: ["Годовая ставка.", "The yearly rate."] },
  ],
  YIELD: ["Доходность бумаги с купонами.", "The yield of a security with coupons.", { rate: yearlyRate }],
  YIELDDISC: ["Годовая доходность бумаги со скидкой.", "The yearly yield of a discounted security."],
  YIELDMAT: [
    "Доходность бумаги, которая платит проценты при погашении.",
    "The yield of a security that pays interest at maturity.",
    { rate: yearlyRate },
  ],
};
