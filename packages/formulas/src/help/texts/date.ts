/*
 * Describes the date and time functions in Russian and in English, by their English names. An
 * entry holds the Russian text, the English text and, where a parameter needs words of its own, an
 * object with such pairs by parameter name. In a `HelpText`, such a pair takes the place of the
 * shared text for that parameter only, so an entry lists just the parameters that differ. Both
 * languages must be given, as nothing is filled in from the shared pair.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * Names with a dot, such as "WORKDAY.INTL", need quotes to be keys. The counting rules differ
 * between entries: NETWORKDAYS includes both ends, so Monday to Friday of one week without
 * holidays is 5, while WORKDAY counts onwards from its start, so one workday after a Monday is
 * Tuesday. The texts for `type` are separate because the choices differ: WEEKNUM also names 21 for
 * ISO weeks. With type 1 a Monday is day 2 of its week, and with type 2 it is day 1.
 */
export const date: HelpTexts = {
  DATE: ["Дата из года, месяца и дня.", "A date from a year, a month and a day."],
  DATEDIF: ["Сколько лет, месяцев или дней между датами.", "How many years, months or days lie between two dates."],
  DATEVALUE: [
    "Дата, записанная текстом, как настоящая дата.",
    "A real date for one that is a text.",
    { text: ['Дата текстом: "15.03.2024".', 'A date as text: "3/15/2024".'] },
  ],
  DAY: ["День месяца, от 1 до 31.", "The day of the month, from 1 to 31."],
  DAYS: ["Число дней между датами.", "The number of days between two dates."],
  DAYS360: [
    "Число дней между датами, если в каждом месяце их 30.",
    "The number of days between two dates if each month has 30.",
  ],
  EDATE: [
    "Тот же день через несколько месяцев.",
    "The same day some months later.",
    { start: ["Исходная дата.", "The date to start from."] },
  ],
  EOMONTH: [
    "Последний день месяца через несколько месяцев.",
    "The last day of the month some months later.",
    {
      start: ["Исходная дата.", "The date to start from."],
      months: ["Через сколько месяцев. 0 — этот же месяц.", "How many months later. 0 is the same month."],
    },
  ],
  HOUR: ["Час, от 0 до 23.", "The hour, from 0 to 23."],
  ISOWEEKNUM: [
    "Номер недели в году по ISO: неделя начинается с понедельника.",
    "The ISO number of the week, which begins on a Monday.",
  ],
  MINUTE: ["Минуты, от 0 до 59.", "The minutes, from 0 to 59."],
  MONTH: ["Номер месяца, от 1 до 12.", "The number of the month, from 1 to 12."],
  NETWORKDAYS: [
    "Число рабочих дней между датами, вместе с ними самими.",
    "The number of workdays from one date to another, both included.",
  ],
  "NETWORKDAYS.INTL": [
    "Число рабочих дней между датами, с вашими выходными.",
    "The number of workdays from one date to another, with weekends of your own.",
  ],
  NOW: ["Текущие дата и время.", "The current date and time."],
  SECOND: ["Секунды, от 0 до 59.", "The seconds, from 0 to 59."],
  TIME: ["Время из часов, минут и секунд.", "A time from hours, minutes and seconds."],
  TIMEVALUE: [
    "Время, записанное текстом, как настоящее время.",
    "A real time for one that is a text.",
    { text: ['Время текстом: "14:30".', 'A time as text: "2:30 PM".'] },
  ],
  TODAY: ["Сегодняшняя дата.", "Today’s date."],
  WEEKDAY: [
    "Номер дня недели.",
    "The number of the day in its week.",
    {
      type: [
        "1 — неделя с воскресенья, 2 — с понедельника. Без него — 1.",
        "1 for weeks from Sunday, 2 from Monday; 1 if left out.",
      ],
    },
  ],
  WEEKNUM: [
    "Номер недели в году.",
    "The number of the week in its year.",
    {
      type: [
        "1 — неделя с воскресенья, 2 — с понедельника, 21 — по ISO. Без него — 1.",
        "1 for weeks from Sunday, 2 from Monday, 21 for ISO; 1 if left out.",
      ],
    },
  ],
  WORKDAY: [
    "Дата через столько-то рабочих дней.",
    "The date so many workdays later.",
    { start: ["Исходная дата.", "The date to start from."] },
  ],
  "WORKDAY.INTL": [
    "Дата через столько-то рабочих дней, с вашими выходными.",
    "The date so many workdays later, with weekends of your own.",
    { start: ["Исходная дата.", "The date to start from."] },
  ],
  YEAR: ["Год даты.", "The year of a date."],
  YEARFRAC: ["Какую часть года составляет время между датами.", "The part of a year that lies between two dates."],
};
