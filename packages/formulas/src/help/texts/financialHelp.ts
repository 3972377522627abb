/*
 * Holds the bilingual help for spreadsheet functions that deal with loans, securities,
 * depreciation and cash flows. The code is plain data: one exported object maps each function name
 * to a tuple of a Russian summary, an English summary and, where an argument needs explaining, an
 * object of notes by argument name. Each note is again a Russian and English pair. Three pairs
 * that several entries need are declared first and then shared by reference, so they must stay
 * above the object that reads them while the module loads. Nothing is calculated here, and the
 * type import disappears when the code is compiled.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * Shared by the securities entries whose `rate` argument is a coupon, from ACCRINT to YIELDMAT, so
 * an edit here changes the hint in each of them. The wording stresses a full year because a 6%
 * coupon paid twice a year is entered as 6%, not as the 3% of one payment. XNPV keeps its own
 * `rate` note, since its rate discounts payments and is no coupon. `as const` keeps the pair a
 * readonly tuple of exactly two strings; without it the type would widen to `string[]`, and the
 * fixed length and positions would be lost.
 */
const yearlyRate = ["Годовая купонная ставка.", "The annual coupon rate."] as const;
/**
 * Used for `rate` in AMORDEGRC and AMORLINC, the two French methods. It is separate from the
 * coupon text because the same argument name means something else here: the share of an asset's
 * cost written off in a year. With a cost of 2400 and a rate of 15%, a full year of the
 * straight-line method takes off 2400 × 0.15 = 360. The other depreciation entries have no `rate`
 * note, so a change here reaches just these two.
 */
const assetYear = ["Годовая норма амортизации.", "The annual depreciation rate."] as const;
/**
 * Explains `periods` for EFFECT and NOMINAL, which convert in opposite directions and therefore
 * need the same count. A nominal 12% with 12 periods a year gives (1 + 0.12 / 12)^12 − 1, about
 * 12.68%, and NOMINAL turns that back into 12% only when it is given the same 12. The count is per
 * year, unlike what NPER returns, which is the length of a whole loan or investment, so this text
 * would mislead if it were reused there.
 */
const allPeriods = ["Сколько периодов начисления в году.", "The number of compounding periods per year."] as const;

/**
 * Russian must come first and English second in each pair: both are strings, so the compiler can't
 * notice a swap. Check counting per function before copying a note, because `period` starts at 0
 * in AMORDEGRC, AMORLINC and ISPMT, while `start` in CUMIPMT and CUMPRINC begins at 1. VDB's
 * `start` is a point in time, not a period number. NPV's timing remark matters to results: 110 as
 * the first payment at 10% is worth 110 / 1.1 = 100, since even that payment is discounted once.
 * Defaults are stated in both languages, such as 12 months for DB.
 */
export const financialHelp: HelpTexts = {
  ACCRINT: [
    "Проценты, накопленные по бумаге с периодической выплатой.",
    "Returns the accrued interest of a security that pays interest periodically.",
    { rate: yearlyRate },
  ],
  ACCRINTM: [
    "Проценты по бумаге, которая платит их при погашении.",
    "Returns the accrued interest of a security that pays interest at maturity.",
    { rate: yearlyRate, settlement: ["Дата погашения.", "The maturity date."] },
  ],
  AMORDEGRC: [
    "Амортизация за период по французскому методу, ускоренная.",
    "Returns the depreciation for a period by the French declining-balance method.",
    { rate: assetYear, period: ["Номер периода, считая с 0.", "The number of the period, starting at 0."] },
  ],
  AMORLINC: [
    "Амортизация за период по французскому методу, равномерная.",
    "Returns the depreciation for a period by the French straight-line method.",
    { rate: assetYear, period: ["Номер периода, считая с 0.", "The number of the period, starting at 0."] },
  ],
  COUPDAYBS: [
    "Дней от начала купонного периода до покупки.",
    "Returns the number of days from the beginning of the coupon period to the settlement date.",
  ],
  COUPDAYS: [
    "Дней в купонном периоде, на который пришлась покупка.",
    "Returns the number of days in the coupon period that contains the settlement date.",
  ],
  COUPDAYSNC: [
    "Дней от покупки до следующего купона.",
    "Returns the number of days from the settlement date to the next coupon date.",
  ],
  COUPNCD: ["Дата следующего купона после покупки.", "Returns the next coupon date after the settlement date."],
  COUPNUM: [
    "Сколько купонов осталось до погашения.",
    "Returns the number of coupons between the settlement date and maturity.",
  ],
  COUPPCD: ["Дата последнего купона перед покупкой.", "Returns the last coupon date before the settlement date."],
  CUMIPMT: [
    "Проценты, выплаченные по займу между двумя периодами.",
    "Returns the cumulative interest paid on a loan between two periods.",
    {
      start: ["Первый период, считая с 1.", "The first period, starting at 1."],
      end: ["Последний период.", "The last period."],
    },
  ],
  CUMPRINC: [
    "Часть займа, погашенная между двумя периодами.",
    "Returns the cumulative principal paid on a loan between two periods.",
    {
      start: ["Первый период, считая с 1.", "The first period, starting at 1."],
      end: ["Последний период.", "The last period."],
    },
  ],
  DB: [
    "Амортизация за период с постоянной нормой от остатка.",
    "Returns the depreciation for a period by the fixed declining-balance method.",
    { month: ["Месяцев в первом году. Без него — 12.", "The number of months in the first year; 12 if omitted."] },
  ],
  DDB: [
    "Амортизация за период, ускоренная в несколько раз.",
    "Returns the depreciation for a period by the double declining-balance method, or with another factor.",
  ],
  DISC: ["Учётная ставка бумаги, купленной со скидкой.", "Returns the discount rate of a security."],
  DOLLARDE: ["Цена с простой дробью как десятичное число.", "Converts a price with a fraction to a decimal number."],
  DOLLARFR: ["Десятичное число как цена с простой дробью.", "Converts a decimal number to a price with a fraction."],
  DURATION: ["Дюрация: средний срок выплат в годах.", "Returns the Macaulay duration of a security in years."],
  EFFECT: [
    "Эффективная годовая ставка, с процентами на проценты.",
    "Returns the effective annual interest rate.",
    { periods: allPeriods },
  ],
  FV: [
    "Сколько накопится при равных выплатах.",
    "Returns the future value of an investment with constant payments and a constant interest rate.",
    { present_value: ["Сумма на начало. Без неё — 0.", "The present value; 0 if omitted."] },
  ],
  FVSCHEDULE: [
    "Сколько накопится при меняющейся ставке.",
    "Returns the future value of an initial amount with variable interest rates.",
  ],
  INTRATE: [
    "Доход бумаги без купонов, в долях вложенного за год.",
    "Returns the annual interest rate of a fully invested security.",
    { redemption: ["Сколько выплатят при погашении.", "The amount paid at maturity."] },
  ],
  IPMT: ["Проценты в одной из равных выплат.", "Returns the interest portion of a payment, for constant payments."],
  IRR: [
    "Внутренняя норма доходности равномерных платежей.",
    "Returns the internal rate of return of periodic payments.",
  ],
  ISPMT: [
    "Проценты за период, если долг гасится равными долями.",
    "Returns the interest paid for a period of a loan with equal principal payments.",
    { period: ["Номер периода, считая с 0.", "The number of the period, starting at 0."] },
  ],
  MDURATION: [
    "Модифицированная дюрация: насколько цена зависит от ставки.",
    "Returns the modified Macaulay duration of a security.",
  ],
  MIRR: [
    "Внутренняя норма доходности с разными ставками займа и вложения.",
    "Returns the internal rate of return with different rates for borrowing and reinvesting.",
  ],
  NOMINAL: [
    "Номинальная годовая ставка, без процентов на проценты.",
    "Returns the nominal annual interest rate.",
    { periods: allPeriods },
  ],
  NPER: [
    "Сколько периодов нужно, чтобы выплатить или накопить сумму.",
    "Returns the number of periods of an investment or loan.",
  ],
  NPV: [
    "Сегодняшняя стоимость будущих платежей. Первый — в конце первого периода.",
    "Returns the net present value of future payments. The first payment is at the end of the first period.",
    {
      value: [
        "Платежи по порядку: расходы со знаком минус.",
        "The payments in order. Payments that you make are negative.",
      ],
    },
  ],
  ODDFPRICE: [
    "Цена бумаги с неполным первым купонным периодом.",
    "Returns the price of a security with an irregular first period.",
    { rate: yearlyRate },
  ],
  ODDFYIELD: [
    "Доходность бумаги с неполным первым купонным периодом.",
    "Returns the yield of a security with an irregular first period.",
    { rate: yearlyRate },
  ],
  ODDLPRICE: [
    "Цена бумаги с неполным последним купонным периодом.",
    "Returns the price of a security with an irregular last period.",
    { rate: yearlyRate },
  ],
  ODDLYIELD: [
    "Доходность бумаги с неполным последним купонным периодом.",
    "Returns the yield of a security with an irregular last period.",
    { rate: yearlyRate },
  ],
  PDURATION: [
    "Сколько периодов нужно вкладу, чтобы вырасти до суммы.",
    "Returns the number of periods in which an investment reaches a value.",
    { future_value: ["Сколько должно накопиться.", "The value to reach."] },
  ],
  PMT: ["Размер одной из равных выплат по займу.", "Returns the payment per period of a loan with constant payments."],
  PPMT: ["Часть долга в одной из равных выплат.", "Returns the principal portion of a payment, for constant payments."],
  PRICE: [
    "Цена бумаги с купонами за 100 единиц номинала.",
    "Returns the price per 100 of face value of a security that pays periodic interest.",
    { rate: yearlyRate },
  ],
  PRICEDISC: [
    "Цена бумаги со скидкой за 100 единиц номинала.",
    "Returns the price per 100 of face value of a discounted security.",
  ],
  PRICEMAT: [
    "Цена бумаги, которая платит проценты при погашении.",
    "Returns the price per 100 of face value of a security that pays interest at maturity.",
    { rate: yearlyRate },
  ],
  PV: ["Сколько сегодня стоят равные выплаты в будущем.", "Returns the present value of future constant payments."],
  RATE: [
    "Процентная ставка за период при равных выплатах.",
    "Returns the interest rate per period of a loan or investment.",
  ],
  RECEIVED: [
    "Сколько выплатят при погашении бумаги без купонов.",
    "Returns the amount received at maturity of a fully invested security.",
  ],
  RRI: [
    "Ставка, при которой сумма вырастет до другой.",
    "Returns the equivalent interest rate for the growth of an investment.",
    { future_value: ["Сколько должно накопиться.", "The value to reach."] },
  ],
  SLN: ["Амортизация за один период, равными частями.", "Returns the straight-line depreciation for one period."],
  SYD: [
    "Амортизация за период по сумме чисел лет.",
    "Returns the depreciation for a period by the sum-of-years’-digits method.",
  ],
  TBILLEQ: [
    "Доходность казначейского векселя, как у облигации.",
    "Returns the bond-equivalent yield of a treasury bill.",
  ],
  TBILLPRICE: [
    "Цена казначейского векселя за 100 единиц номинала.",
    "Returns the price per 100 of face value of a treasury bill.",
  ],
  TBILLYIELD: ["Доходность казначейского векселя.", "Returns the yield of a treasury bill."],
  VDB: [
    "Амортизация за любой срок, ускоренная, с переходом на линейную.",
    "Returns the depreciation between two points in time by the declining-balance method. Switches to the straight-line method when that is higher.",
    {
      start: ["Начало срока, в периодах.", "The starting point, in periods."],
      end: ["Конец срока, в периодах.", "The end point, in periods."],
    },
  ],
  XIRR: [
    "Внутренняя норма доходности платежей с датами.",
    "Returns the internal rate of return of payments on specific dates.",
  ],
  XNPV: [
    "Сегодняшняя стоимость платежей с датами.",
    "Returns the net present value of payments on specific dates.",
    { rate: ["Годовая ставка.", "The annual discount rate."] },
  ],
  YIELD: [
    "Доходность бумаги с купонами.",
    "Returns the yield of a security that pays periodic interest.",
    { rate: yearlyRate },
  ],
  YIELDDISC: ["Годовая доходность бумаги со скидкой.", "Returns the annual yield of a discounted security."],
  YIELDMAT: [
    "Доходность бумаги, которая платит проценты при погашении.",
    "Returns the annual yield of a security that pays interest at maturity.",
    { rate: yearlyRate },
  ],
};
