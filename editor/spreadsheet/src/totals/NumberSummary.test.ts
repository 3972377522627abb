/*
 * Checks the Russian texts for sum and average that come from lists of values with format codes.
 * The position of a number in its list serves as its style, which `codeOf` turns back into the
 * code.
 */
import { expect, it } from "vitest";
import { NumberSummary } from "./NumberSummary.ts";

const RUBLES = "#,##0.00\\ [$₽-419]";

it.each<[string, [value: number, code: string][], string]>([
  [
    "amounts next to a date",
    [
      [46_000, "dd.mm.yyyy"],
      [1000, RUBLES],
      [500.5, RUBLES],
    ],
    "1 500,50 ₽ / 750,25 ₽",
  ],
  [
    "different formats",
    [
      [1_000_000, "General"],
      [234.5, RUBLES],
    ],
    "1 000 234,5 / 500 117,25",
  ],
  [
    "numbers without a format",
    [
      [1234, "General"],
      [5_000_000, "General"],
    ],
    "5 001 234 / 2 500 617",
  ],
  ["numbers with decimals", [[1234, "0.00"]], "1 234,00 / 1 234,00"],
  [
    "percentages",
    [
      [0.5, "0%"],
      [0.25, "0%"],
    ],
    "75% / 38%",
  ],
  [
    "working hours",
    [
      [0.75, "h:mm"],
      [0.75, "h:mm"],
    ],
    "36:00:00 / 18:00",
  ],
  [
    "dates",
    [
      [46_000, "dd.mm.yyyy"],
      [46_002, "d mmm"],
    ],
    "undefined / 10.12.2025",
  ],
  ["hidden numbers", [[5, ";;;"]], "5 / 5"],
])("summarizes %s", (_, numbers, expected) => {
  // Two times of 0.75 days add up to 1.5 days, hence 36:00:00. The sum of dates is expected to be
  // missing, which the template below turns into "undefined".
  const summary = new NumberSummary({ locale: "ru", date1904: false, codeOf: (style) => numbers[style]![1] });
  for (const [style, [value]] of numbers.entries()) summary.add(value, style);
  const { sum, average } = summary.texts;
  expect(`${sum} / ${average}`.replaceAll("\u00a0", " ")).toBe(expected);
  // Numbers left out of the sum, such as a date among amounts, are still counted.
  expect(summary.count).toBe(numbers.length);
});
