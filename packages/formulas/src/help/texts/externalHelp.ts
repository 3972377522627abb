/*
 * Supplies `helpTexts` with Russian and English help for functions that fetch their results from
 * elsewhere.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * The texts for `address` and `range` replace the shared ones for this function only.
 */
export const externalHelp: HelpTexts = {
  ELVANIPRO: [
    "Ответ искусственного интеллекта на запрос о данных.",
    "Returns the response of an AI to a request about your data.",
  ],
  IMPORTRANGE: [
    "Ячейки из другой таблицы, которые обновляются вместе с ней.",
    "Imports cells from another spreadsheet and keeps them up to date.",
    {
      address: ["Адрес таблицы.", "The web address of the spreadsheet."],
      range: ['Лист и диапазон, текстом: "Лист1!A1:C9".', 'The sheet and range as text: "Sheet1!A1:C9".'],
    },
  ],
};
