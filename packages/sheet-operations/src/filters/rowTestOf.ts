import { allowedLocales, caseInsensitivePattern, createTextComparer, foldCase, foldText } from "@zorvy/i18n";
import { clamp, hexToRgb, sum } from "@zorvy/utils";
import type { PartNode } from "@zorvy/workbook";
import { type ColumnCells, TEXT_COLOR } from "./ColumnCells.ts";
import { type CustomFilterNode, comparedNumberOf } from "./conditions.ts";
import { type ColorCondition, type FilterColumnNode, listedValuesOf, toColorCondition } from "./FilterColumnModel.ts";

/** Returns whether a row stays visible. */
type RowTest = (row: number) => boolean;

const COMPARISONS: Readonly<Record<string, (value: number, bound: number) => boolean>> = {
  lessThan: (value, bound) => value < bound,
  lessThanOrEqual: (value, bound) => value <= bound,
  greaterThan: (value, bound) => value > bound,
  greaterThanOrEqual: (value, bound) => value >= bound,
  equal: (value, bound) => value === bound,
  notEqual: (value, bound) => value !== bound,
};

const DATE_PARTS = ["year", "month", "day", "hour", "minute", "second"] as const;

/**
 * Returns a function that tests the rows of a column. It supports everything that files can contain, which is more than
 * the filter panel offers.
 */
export function rowTestOf(cells: ColumnCells, column: FilterColumnNode): RowTest {
  const { filters, customFilters, dynamicFilter, top10, colorFilter, iconFilter } = column;
  const tests = [
    filters && listTest(cells, filters),
    customFilters?.customFilter.length && customTest(cells, customFilters),
    dynamicFilter && dynamicTest(cells, dynamicFilter),
    top10 && topBottomTest(cells, top10),
    colorFilter && colorTest(cells, toColorCondition(cells.model, colorFilter)),
    iconFilter && iconTest(cells, iconFilter),
  ].filter((test) => typeof test === "function");
  return (row) => tests.every((test) => test(row));
}

/**
 * Files contain numbers in the language of the program that saved them. If a listed value doesn't occur in the user's
 * language, it is compared with the numbers in other languages.
 */
function listTest(cells: ColumnCells, filters: PartNode<"s:CT_Filters">): RowTest {
  const texts = new Set([...listedValuesOf(filters)].map((text) => foldCase(text.trim())));
  const foreign = new Set(texts);
  foreign.delete("");
  for (let row = cells.rows[0]; foreign.size && row <= cells.rows[1]; row++)
    foreign.delete(foldCase(cells.textAt(row)));
  const locales = allowedLocales.filter((locale) => foreign.size && locale !== cells.host.locale);
  const isListed = (row: number) =>
    texts.has(foldCase(cells.textAt(row))) ||
    locales.some((locale) => foreign.has(foldCase(cells.textAt(row, locale))));
  const isInGroup = numberTest(cells, (serial) => {
    const parts = datePartsOf(cells, serial);
    return filters.dateGroupItem.some((group) =>
      DATE_PARTS.every((part, at) => (group[part] ?? parts[at]) === parts[at]),
    );
  });
  return (row) => isListed(row) || (filters.dateGroupItem.length > 0 && isInGroup(row));
}

function customTest(cells: ColumnCells, { customFilter, and, groupBy }: PartNode<"s:CT_CustomFilters">): RowTest {
  const tests = customFilter.map((entry): RowTest => {
    const [bound, operator] = [comparedNumberOf(entry), entry.operator ?? "equal"];
    if (groupBy === "text" || Number.isNaN(bound)) return textTest(cells, entry);
    const compare = Object.hasOwn(COMPARISONS, operator) ? COMPARISONS[operator]! : () => true;
    // Values that aren't numbers only match "notEqual".
    return (row) => compare(cells.numberAt(row) ?? Number.NaN, bound);
  });
  return (row) => (and ? tests.every((test) => test(row)) : tests.some((test) => test(row)));
}

/**
 * Text comparisons can contain wildcards: "*" for any characters, "?" for a single one, and "~" before a literal one.
 */
function textTest(cells: ColumnCells, { operator = "equal", val = "" }: CustomFilterNode): RowTest {
  const value = foldText(val.trim(), false);
  if (operator === "equal" || operator === "notEqual") {
    const pattern = patternOf(value);
    return (row) => pattern.test(foldText(cells.textAt(row), false)) === (operator === "equal");
  }
  // Text is compared in sorting order, and never matches numbers or empty cells.
  const compare = COMPARISONS[operator] ?? (() => true);
  const bound = value.replace(/~(?=[*?~])/g, "");
  const compareTexts = createTextComparer(cells.host.locale, "base");
  return (row) => {
    const text = cells.numberAt(row) === undefined && cells.textAt(row);
    return !!text && compare(compareTexts(text, bound), 0);
  };
}

function patternOf(value: string): RegExp {
  const pattern = value.replace(/~([*?~])|[*?]|[\\^$.+()[\]{}|]/g, (found, meant?: string) => {
    if (found === "*") return ".*";
    return found === "?" ? "." : `\\${meant ?? found}`;
  });
  return new RegExp(caseInsensitivePattern(`^${pattern}$`), "su");
}

function dynamicTest(cells: ColumnCells, { type = "", val, maxVal }: PartNode<"s:CT_DynamicFilter">): RowTest {
  if (type.endsWith("Average")) {
    const numbers = cells.numbers();
    const average = sum(numbers) / numbers.length;
    return numberTest(cells, (value) => (type === "aboveAverage" ? value > average : value < average));
  }
  // A month or quarter of any year.
  const [, unit, place] = /^([MQ])(\d+)$/.exec(type) ?? [];
  if (unit)
    return numberTest(
      cells,
      (value) => Math.ceil(datePartsOf(cells, value)[1]! / (unit === "Q" ? 3 : 1)) === Number(place),
    );
  if (val === undefined || maxVal === undefined) return () => true;
  return numberTest(cells, (value) => value >= val && value < maxVal);
}

/** Includes all numbers that are equal to the last one. */
function topBottomTest(cells: ColumnCells, { top = true, percent, val = 10 }: PartNode<"s:CT_Top10">): RowTest {
  const numbers = cells.numbers().sort((a, b) => (top ? b - a : a - b));
  const count = Math.trunc(percent ? (val * numbers.length) / 100 : val);
  const threshold = numbers[clamp(count, 1, numbers.length) - 1]!;
  return numberTest(cells, (value) => (top ? value >= threshold : value <= threshold));
}

/** Ignores tiny differences, because programs round the tints of theme colours differently. */
function colorTest(cells: ColumnCells, { isCell, value }: ColorCondition): RowTest {
  const wanted = value ?? (isCell ? undefined : TEXT_COLOR);
  const isWanted = (color: string | undefined) => {
    if (!color || !wanted) return color === wanted;
    return hexToRgb(color).every((channel, at) => Math.abs(channel - hexToRgb(wanted)[at]!) <= 2);
  };
  return (row) => (isCell ? isWanted(cells.fillColorAt(row)) : cells.fontColorsAt(row).some(isWanted));
}

/** Without `iconId`, matches cells without an icon. */
function iconTest(cells: ColumnCells, { iconSet, iconId }: PartNode<"s:CT_IconFilter">): RowTest {
  return (row) => {
    const icon = cells.iconAt(row);
    return icon && iconId !== undefined
      ? icon.iconId === iconId && icon.iconSet === iconSet
      : !icon && iconId === undefined;
  };
}

function numberTest(cells: ColumnCells, test: (value: number) => boolean): RowTest {
  return (row) => {
    const value = cells.numberAt(row);
    return value !== undefined && test(value);
  };
}

/** Returns the values of `DATE_PARTS`. Serial numbers include 29 February 1900, which never existed. */
function datePartsOf({ model }: ColumnCells, serial: number): number[] {
  const origin = model.workbook.workbookPr?.date1904 ? Date.UTC(1904, 0, 1) : Date.UTC(1899, 11, serial < 60 ? 31 : 30);
  const date = new Date(origin + Math.round(serial * 86_400) * 1000);
  return [
    date.getUTCFullYear(),
    date.getUTCMonth() + 1,
    date.getUTCDate(),
    date.getUTCHours(),
    date.getUTCMinutes(),
    date.getUTCSeconds(),
  ];
}
