/*
 * Describes the functions that evaluate those records of a table that meet conditions, in Russian
 * and in English. The keys are English function names, and each entry has the Russian text first,
 * the order in which `getFunctionHelp` indexes a `HelpText`.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * Similar entries differ in details that their wording must keep. Of the cells 5, "x" and an empty
 * one, DCOUNT counts 1 and DCOUNTA 2. For 1, 3 and 5, DVAR takes them as a sample and gives 8 / 2
 * = 4, while DVARP gives 8 / 3, about 2.67.
 */
export const database: HelpTexts = {
  DAVERAGE: ["Среднее по записям, которые отвечают условиям.", "The average of the records that meet conditions."],
  DCOUNT: [
    "Сколько чисел в записях, которые отвечают условиям.",
    "How many numbers there are in the records that meet conditions.",
  ],
  DCOUNTA: [
    "Сколько непустых ячеек в записях, которые отвечают условиям.",
    "How many cells aren’t empty in the records that meet conditions.",
  ],
  DGET: [
    "Значение единственной записи, которая отвечает условиям.",
    "The value of the one record that meets conditions.",
  ],
  DMAX: [
    "Наибольшее число в записях, которые отвечают условиям.",
    "The largest number of the records that meet conditions.",
  ],
  DMIN: [
    "Наименьшее число в записях, которые отвечают условиям.",
    "The smallest number of the records that meet conditions.",
  ],
  DPRODUCT: [
    "Произведение чисел в записях, которые отвечают условиям.",
    "The product of the records that meet conditions.",
  ],
  DSTDEV: [
    "Стандартное отклонение записей, которые отвечают условиям, по выборке.",
    "The standard deviation of the records that meet conditions, as a sample.",
  ],
  DSTDEVP: [
    "Стандартное отклонение всех записей, которые отвечают условиям.",
    "The standard deviation of all records that meet conditions.",
  ],
  DSUM: ["Сумма по записям, которые отвечают условиям.", "The sum of the records that meet conditions."],
  DVAR: [
    "Дисперсия записей, которые отвечают условиям, по выборке.",
    "The variance of the records that meet conditions, as a sample.",
  ],
  DVARP: ["Дисперсия всех записей, которые отвечают условиям.", "The variance of all records that meet conditions."],
};
