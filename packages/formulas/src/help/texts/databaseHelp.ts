/*
 * Supplies the Russian and English descriptions of the functions that work on matching records,
 * which `helpTexts` merges with those of other subjects. `getFunctionHelp` picks index 0 for the
 * locale `ru` and index 1 for all others, so the order within a pair matters.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * No entry here has a third element, so `describe` takes the texts of all their parameters from
 * `parameterTexts`. Samples and whole populations must stay distinct: for the values 2 and 4, DVAR
 * gives 2 / 1 = 2, but DVARP gives 2 / 2 = 1.
 */
export const databaseHelp: HelpTexts = {
  DAVERAGE: ["Среднее по записям, которые отвечают условиям.", "Returns the average of the matching records."],
  DCOUNT: ["Сколько чисел в записях, которые отвечают условиям.", "Counts the numbers in the matching records."],
  DCOUNTA: [
    "Сколько непустых ячеек в записях, которые отвечают условиям.",
    "Counts the cells that are not empty in the matching records.",
  ],
  DGET: [
    "Значение единственной записи, которая отвечает условиям.",
    "Returns the value of the single matching record.",
  ],
  DMAX: [
    "Наибольшее число в записях, которые отвечают условиям.",
    "Returns the largest number in the matching records.",
  ],
  DMIN: [
    "Наименьшее число в записях, которые отвечают условиям.",
    "Returns the smallest number in the matching records.",
  ],
  DPRODUCT: [
    "Произведение чисел в записях, которые отвечают условиям.",
    "Returns the product of the numbers in the matching records.",
  ],
  DSTDEV: [
    "Стандартное отклонение записей, которые отвечают условиям, по выборке.",
    "Returns the standard deviation of the matching records as a sample.",
  ],
  DSTDEVP: [
    "Стандартное отклонение всех записей, которые отвечают условиям.",
    "Returns the standard deviation of the matching records as an entire population.",
  ],
  DSUM: ["Сумма по записям, которые отвечают условиям.", "Returns the sum of the numbers in the matching records."],
  DVAR: [
    "Дисперсия записей, которые отвечают условиям, по выборке.",
    "Returns the variance of the matching records as a sample.",
  ],
  DVARP: [
    "Дисперсия всех записей, которые отвечают условиям.",
    "Returns the variance of the matching records as an entire population.",
  ],
};
