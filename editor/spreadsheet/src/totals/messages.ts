import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  functions: { ru: "Итоги", en: "Totals", tr: "Toplamlar", kk: "Қорытындылар" },
  sum: { ru: "Сумма", en: "Sum", tr: "Toplam", kk: "Қосынды" },
  of_SUM: { ru: "Сложить числа", en: "Add the numbers", tr: "Sayıları topla", kk: "Сандарды қосу" },
  of_AVERAGE: { ru: "Среднее чисел", en: "Mean of the numbers", tr: "Sayıların ortalaması", kk: "Сандардың орташасы" },
  of_COUNT: { ru: "Сколько чисел", en: "How many numbers", tr: "Kaç sayı var", kk: "Сандар саны" },
  of_MAX: { ru: "Наибольшее число", en: "The largest number", tr: "En büyük sayı", kk: "Ең үлкен сан" },
  of_MIN: { ru: "Наименьшее число", en: "The smallest number", tr: "En küçük sayı", kk: "Ең кіші сан" },
  result_sum: { ru: "Сумма: {value}", en: "Sum: {value}", tr: "Toplam: {value}", kk: "Қосынды: {value}" },
  result_average: { ru: "Среднее: {value}", en: "Average: {value}", tr: "Ortalama: {value}", kk: "Орташа: {value}" },
  result_min: { ru: "Мин.: {value}", en: "Min: {value}", tr: "En küçük: {value}", kk: "Ең кіші: {value}" },
  result_max: { ru: "Макс.: {value}", en: "Max: {value}", tr: "En büyük: {value}", kk: "Ең үлкен: {value}" },
  result_anyCount: { ru: "Значений: {value}", en: "Values: {value}", tr: "Değer: {value}", kk: "Мән: {value}" },
  result_numericCount: { ru: "Чисел: {value}", en: "Numbers: {value}", tr: "Sayı: {value}", kk: "Сан: {value}" },
});
