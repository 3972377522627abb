/*
 * Supplies the Russian and English help for date and time functions to `helpTexts`, and through it
 * to `getFunctionHelp`. The first two elements of an entry become the short description, which
 * `suggestFunctions` shows and `searchFunctions` searches. The optional third one is read by
 * `describe`, which looks there for the name of a parameter before it falls back to
 * `parameterTexts`. Its keys must therefore equal the declared parameter names: under a misspelt
 * key the text is never found, and the shared one appears instead.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * Example values in the texts are written as users of each language type them, so the two halves
 * of a pair differ in more than words: a time is "14:30" in Russian and "2:30 PM" in English.
 * Months may be added or taken away in EDATE and EOMONTH, and 0 in EOMONTH stays within the month
 * of the start date. DAYS360 gives each month 30 days, so the first of January to the first of
 * March is 60. WEEKDAY and WEEKNUM state the default of `type`, which users can't see from the
 * name.
 */
export const dateHelp: HelpTexts = {
  DATE: ["Дата из года, месяца и дня.", "Returns the date for a year, month and day."],
  DATEDIF: [
    "Сколько лет, месяцев или дней между датами.",
    "Returns the number of years, months or days between two dates.",
  ],
  DATEVALUE: [
    "Дата, записанная текстом, как настоящая дата.",
    "Converts a date in text form to a date value.",
    { text: ['Дата текстом: "15.03.2024".', 'A date as text: "3/15/2024".'] },
  ],
  DAY: ["День месяца, от 1 до 31.", "Returns the day of the month, from 1 to 31."],
  DAYS: ["Число дней между датами.", "Returns the number of days between two dates."],
  DAYS360: [
    "Число дней между датами, если в каждом месяце их 30.",
    "Returns the number of days between two dates, based on months of 30 days.",
  ],
  EDATE: [
    "Тот же день через несколько месяцев.",
    "Returns the date a number of months before or after a date.",
    { start: ["Исходная дата.", "The start date."] },
  ],
  EOMONTH: [
    "Последний день месяца через несколько месяцев.",
    "Returns the last day of the month a number of months before or after a date.",
    {
      start: ["Исходная дата.", "The start date."],
      months: [
        "Через сколько месяцев. 0 — этот же месяц.",
        "The number of months to add. 0 returns the end of the same month.",
      ],
    },
  ],
  HOUR: ["Час, от 0 до 23.", "Returns the hour of a time, from 0 to 23."],
  ISOWEEKNUM: [
    "Номер недели в году по ISO: неделя начинается с понедельника.",
    "Returns the ISO week number. ISO weeks begin on Monday.",
  ],
  MINUTE: ["Минуты, от 0 до 59.", "Returns the minutes of a time, from 0 to 59."],
  MONTH: ["Номер месяца, от 1 до 12.", "Returns the month of a date, from 1 to 12."],
  NETWORKDAYS: [
    "Число рабочих дней между датами, вместе с ними самими.",
    "Returns the number of working days between two dates, including both.",
  ],
  "NETWORKDAYS.INTL": [
    "Число рабочих дней между датами, с вашими выходными.",
    "Returns the number of working days between two dates, including both, with custom weekends.",
  ],
  NOW: ["Текущие дата и время.", "Returns the current date and time."],
  SECOND: ["Секунды, от 0 до 59.", "Returns the seconds of a time, from 0 to 59."],
  TIME: ["Время из часов, минут и секунд.", "Returns the time for hours, minutes and seconds."],
  TIMEVALUE: [
    "Время, записанное текстом, как настоящее время.",
    "Converts a time in text form to a time value.",
    { text: ['Время текстом: "14:30".', 'A time as text: "2:30 PM".'] },
  ],
  TODAY: ["Сегодняшняя дата.", "Returns today’s date."],
  WEEKDAY: [
    "Номер дня недели.",
    "Returns the day of the week as a number.",
    {
      type: [
        "1 — неделя с воскресенья, 2 — с понедельника. Без него — 1.",
        "1 for weeks that begin on Sunday, 2 for Monday; 1 if omitted.",
      ],
    },
  ],
  WEEKNUM: [
    "Номер недели в году.",
    "Returns the week number of a date within its year.",
    {
      type: [
        "1 — неделя с воскресенья, 2 — с понедельника, 21 — по ISO. Без него — 1.",
        "1 for weeks that begin on Sunday, 2 for Monday, 21 for ISO weeks; 1 if omitted.",
      ],
    },
  ],
  WORKDAY: [
    "Дата через столько-то рабочих дней.",
    "Returns the date a number of working days before or after a date.",
    { start: ["Исходная дата.", "The start date."] },
  ],
  "WORKDAY.INTL": [
    "Дата через столько-то рабочих дней, с вашими выходными.",
    "Returns the date a number of working days before or after a date, with custom weekends.",
    { start: ["Исходная дата.", "The start date."] },
  ],
  YEAR: ["Год даты.", "Returns the year of a date."],
  YEARFRAC: ["Какую часть года составляет время между датами.", "Returns the fraction of a year between two dates."],
};
