/*
 * Describes functions whose results come from outside the spreadsheet, in Russian and then in
 * English.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * The sample range names its sheet in the language of the text, as users see it.
 */
export const external: HelpTexts = {
  ELVANIPRO: ["Ответ искусственного интеллекта на запрос о данных.", "What an AI answers to a request about data."],
  IMPORTRANGE: [
    "Ячейки из другой таблицы, которые обновляются вместе с ней.",
    "Cells of another spreadsheet, which follow its changes.",
    {
      address: ["Адрес таблицы.", "The address of the spreadsheet."],
      range: ['Лист и диапазон, текстом: "Лист1!A1:C9".', 'A sheet and a range, as text: "Sheet1!A1:C9".'],
    },
  ],
};
