/*
 * Holds the texts of the totals menu and of the selection's statistics in four languages, and
 * exports the `t` that looks them up. Menu entries build their key from a function name, so `of_`
 * plus `SUM` gives the description of that entry.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * A function added to `TOTAL_FUNCTIONS` needs an `of_` text here, because the totals menu asks for
 * `of_${name}` for each of them. The `result_` texts carry a `{value}` placeholder, which must
 * stay in all four translations, or the number would be missing from that language.
 */
export const { t } = createMessages({
  functions: { ru: "Функции", en: "Functions", tr: "İşlevler", kk: "Функциялар" },
  shown_results: {
    ru: "Что показывать о выделенном",
    en: "Summary of the selection",
    tr: "Seçimle ilgili gösterilecekler",
    kk: "Таңдалған туралы не көрсету керек",
  },
  sum: { ru: "Сумма", en: "Sum", tr: "Toplam", kk: "Қосынды" },
  of_AI: { ru: "Спросить ИИ", en: "Ask the AI", tr: "Yapay zekâya sor", kk: "ЖИ-ден сұрау" },
  of_SUM: { ru: "Сложить числа", en: "Sum of the numbers", tr: "Sayıları topla", kk: "Сандарды қосу" },
  of_AVERAGE: {
    ru: "Среднее чисел",
    en: "Average of the numbers",
    tr: "Sayıların ortalaması",
    kk: "Сандардың орташасы",
  },
  of_COUNT: { ru: "Сколько чисел", en: "Count of the numbers", tr: "Kaç sayı var", kk: "Сандар саны" },
  of_MAX: { ru: "Наибольшее число", en: "Largest number", tr: "En büyük sayı", kk: "Ең үлкен сан" },
  of_MIN: { ru: "Наименьшее число", en: "Smallest number", tr: "En küçük sayı", kk: "Ең кіші сан" },
  result_sum: { ru: "Сумма: {value}", en: "Sum: {value}", tr: "Toplam: {value}", kk: "Қосынды: {value}" },
  result_average: { ru: "Среднее: {value}", en: "Average: {value}", tr: "Ortalama: {value}", kk: "Орташа: {value}" },
  result_min: { ru: "Мин.: {value}", en: "Min: {value}", tr: "En küçük: {value}", kk: "Ең кіші: {value}" },
  result_max: { ru: "Макс.: {value}", en: "Max: {value}", tr: "En büyük: {value}", kk: "Ең үлкен: {value}" },
  result_anyCount: {
    ru: "Значений: {value}",
    en: "Count: {value}",
    tr: "Değer adedi: {value}",
    kk: "Мәндер саны: {value}",
  },
  result_numericCount: {
    ru: "Чисел: {value}",
    en: "Numerical count: {value}",
    tr: "Sayı adedi: {value}",
    kk: "Сандар саны: {value}",
  },
});
