import {
  DateFilterOperator,
  type FilterColumnModel,
  NumberFilterOperator,
  TextFilterOperator,
  toTextCondition,
} from "@zorvy/sheet-operations";
import { escapeXml } from "@zorvy/utils";

/** Styles for dates, amounts, percentages, a filled cell and coloured text. */
export const STYLES = `<fonts><font><color theme="1"/></font><font><color rgb="FF0000FF"/></font></fonts><fills><fill/><fill/><fill>
  <patternFill patternType="solid"><fgColor rgb="FFFFFF00"/></patternFill></fill></fills><cellXfs><xf/><xf numFmtId="14"/>
  <xf numFmtId="4"/><xf numFmtId="9"/><xf fillId="2"/><xf fontId="1"/></cellXfs>`;
const [DATE, AMOUNT, SHARE, FILLED, COLORED] = [1, 2, 3, 4, 5];

/**
 * The filtered cells with their styles. Excludes booleans, which LibreOffice treats as numbers, and blank strings,
 * which it doesn't treat as empty.
 */
export const CELLS: readonly (readonly [value: number | string | null, style?: number])[] = [
  ...[5, 9, 9, -3.5, 0, 1234.5].map((value) => [value] as const),
  ...[[1234.5, AMOUNT] as const, [0.25, SHARE] as const, [12, FILLED] as const, [7, COLORED] as const],
  ...[45_000, 46_090, 46_090.75, 46_091, 46_400, 46_455].map((value) => [value, DATE] as const),
  ...["Яблоко", "яблоко", "ЯБЛОКИ и груши", "Груша, яблоко", "Ёлка", "apple", "5", "x (y)"].map(
    (text) => [text] as const,
  ),
  ...["a*b", "a?b", "a~b", "axb", "a.b", "two\nlines"].map((text) => [text] as const),
  ...[["ель", FILLED] as const, ["grape", COLORED] as const, ["=2+3"] as const, ['="ябл"&"око"'] as const],
  ...[[null] as const, [null, FILLED] as const],
];

/** A condition as set by the filter panel, or as XML from another program. */
export type FilterCondition = Omit<FilterColumnModel, "column"> | string;

/**
 * Returns all kinds of conditions, except for averages and periods, which LibreOffice doesn't support, and the lowest
 * percentages, for which it shows one row too many.
 */
export function eachCondition(): Map<string, FilterCondition> {
  const conditions = new Map<string, FilterCondition>();
  for (const texts of [["5", "яблоко"], ["apple", ""], [""], ["25%", "12"], ["3/9/2026", "x (y)"]]) {
    conditions.set(`list of ${texts}`, { matchFilter: { textValues: new Set(texts) } });
  }
  for (const operator of Object.values(NumberFilterOperator)) {
    for (const value1 of [9, 0, 1234.5, -3.5]) {
      const value2 = operator.endsWith("etween") ? 5 : undefined;
      conditions.set(`number ${operator} ${value1}`, { numberFilter: { operator, value1, value2 } });
    }
  }
  for (const operator of Object.values(DateFilterOperator)) {
    const value2 = operator.endsWith("etween") ? 46_400 : undefined;
    conditions.set(`date ${operator}`, { dateFilter: { operator, value1: 46_090, value2 } });
  }
  for (const operator of Object.values(TextFilterOperator)) {
    for (const typed of ["яблоко", "ЯБЛ", "5", "a*b", "a?b", "a~b", "a.b", "(y)", "e", "я*"]) {
      conditions.set(`text ${operator} ${typed}`, { textFilter: toTextCondition(operator, typed) });
    }
  }
  conditions.set("top items", { topBottomFilter: { top: true, percent: false, val: 10 } });
  conditions.set("top percent", { topBottomFilter: { top: true, percent: true, val: 10 } });
  conditions.set("bottom items", { topBottomFilter: { top: false, percent: false, val: 10 } });
  conditions.set("color of cells", { colorFilter: { isCell: true, value: "#FFFF00" } });
  conditions.set("no color of cells", { colorFilter: { isCell: true } });
  conditions.set("color of texts", { colorFilter: { isCell: false, value: "#0000FF" } });
  conditions.set("black texts", { colorFilter: { isCell: false, value: "#000000" } });
  for (const condition of FOREIGN) conditions.set(condition, condition);
  return conditions;
}

const FOREIGN = [
  `<filters><dateGroupItem year="2026" month="3" dateTimeGrouping="month"/><filter val="5"/></filters>`,
  `<filters blank="1"><dateGroupItem year="2027" dateTimeGrouping="year"/></filters>`,
  `<customFilters><customFilter val="g*"/><customFilter operator="lessThan" val="6"/></customFilters>`,
  `<customFilters and="1"><customFilter val="*я*"/><customFilter operator="notEqual" val="*и*"/></customFilters>`,
  `<customFilters><customFilter operator="notEqual" val=" "/></customFilters>`,
  `<customFilters><customFilter val="?PP*"/></customFilters>`,
  `<customFilters><customFilter operator="greaterThan" val="b"/></customFilters>`,
  `<customFilters><customFilter operator="lessThanOrEqual" val="ель"/></customFilters>`,
];

/**
 * Returns the XML of a sheet with a header and the cells in its first column, followed by the filter with the
 * condition.
 */
export function sheetWith(condition: FilterCondition): string {
  const cells = CELLS.map(([value, style = 0], at) => {
    const start = `<c r="A${at + 2}" s="${style}"`;
    if (value === null) return style ? `${start}/>` : "";
    if (typeof value === "number") return `${start}><v>${value}</v></c>`;
    return value.startsWith("=")
      ? `${start}><f>${escapeXml(value.slice(1))}</f></c>`
      : `${start} t="inlineStr"><is><t>${escapeXml(value)}</t></is></c>`;
  });
  const rows = [`<c r="A1" t="inlineStr"><is><t>Head</t></is></c>`, ...cells].map(
    (cell, row) => `<row r="${row + 1}">${cell}</row>`,
  );
  const filter = `<autoFilter ref="A1:A${rows.length}"><filterColumn colId="0">${condition}</filterColumn></autoFilter>`;
  return `<sheetData>${rows.join("")}</sheetData>${typeof condition === "string" ? filter : ""}`;
}
