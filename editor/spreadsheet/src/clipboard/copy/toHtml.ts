import { formatKindOf, isFormulaText, localBooleanName, START_OF_1904 } from "@zorvy/formulas";
import { type CellLook, CellLooks, toFormattedText } from "@zorvy/grid";
import { getLocale } from "@zorvy/i18n";
import type { CellPath } from "@zorvy/ranges";
import { type CellCondition, type CellFormat, cellFormatOf, localFormatCode, styleAt } from "@zorvy/sheet-operations";
import { escapeXml } from "@zorvy/utils";
import { CellKind } from "@zorvy/workbook";
import { BOOLEAN_FORMAT, TABLE_CSS } from "../clipboardHtml.ts";
import type { CopiedTable } from "./CopiedTable.ts";
import { fontTags, LookWriter } from "./LookWriter.ts";

interface HtmlOptions {
  readonly sheet: number;
  textAt(cell: CellPath): string;
  conditionAt?(row: number, col: number): CellCondition | undefined;
}

/** The numbers of the languages that values and formats are written in. */
const [ENGLISH, RUSSIAN] = [1033, 1049];

/**
 * Cells as a table for other programs and windows. `sdval` has the exact value of a cell, and `sdnum` its format; a cell without
 * the first is a text.
 */
export function toHtml(table: CopiedTable, { sheet, textAt, conditionAt }: HtmlOptions): string {
  const { model, worksheet } = table;
  const { sheetData } = worksheet;
  const looks = CellLooks.of(model);
  const writer = new LookWriter();
  const formats = new Map<number, CellFormat>();
  const formatOf = (style: number) => {
    if (!formats.has(style)) formats.set(style, cellFormatOf(model.styleSheet, style));
    return formats.get(style)!;
  };

  // Outside a workbook, days are counted from 1900.
  const isShifted = model.workbook.workbookPr?.date1904 ?? false;
  const exactValue = (value: number, code: string) =>
    isShifted && formatKindOf(code) === "date" ? value + START_OF_1904 : value;

  const cellHtml = (row: number, col: number) => {
    const cell = table.cellAt(row, col);
    if (!cell) return "";
    const style = styleAt(worksheet, cell.row, cell.col);
    const look = looks.get(style, conditionAt?.(cell.row, cell.col)?.changes);
    const { attributes, open, close } = writer.write(style, look, formatOf(style).formatCode);
    const spans = `${cell.rowSpan > 1 ? ` rowspan=${cell.rowSpan}` : ""}${cell.colSpan > 1 ? ` colspan=${cell.colSpan}` : ""}`;
    const kind = sheetData.kindAt(cell.row, cell.col);
    if (kind <= CellKind.Blank) return `<td${spans}${attributes}></td>`;
    const text = textAt([sheet, cell.row, cell.col]);
    const content = richHtml(table, [sheet, cell.row, cell.col], look.font) ?? open + textHtml(text) + close;
    let value = "";
    if (kind === CellKind.Number || kind === CellKind.Boolean) {
      const code = kind === CellKind.Boolean ? BOOLEAN_FORMAT : localFormatCode(formatOf(style), getLocale());
      value = ` sdval="${exactValue(sheetData.numberAt(cell.row, cell.col), code)}" sdnum="${sdnumOf(code)}"`;
    } else if (canBeMisread(text)) value = ` sdnum="${sdnumOf("@")}"`;
    return `<td${spans}${attributes}${value}>${content}</td>`;
  };
  const rows = table.rows.map((row) => `<tr>${table.columns.map((col) => cellHtml(row, col)).join("")}</tr>`);
  const css = writer.css;
  return `<html><head><meta charset="utf-8"><style>${css}</style></head><body><table cellspacing=0 border=0 ${TABLE_CSS}="${escapeXml(css)}">${rows.join("\n")}</table></body></html>`;
}

/** LibreOffice only takes formats that one of the languages has of its own, and points between the parts of a date are Russian. */
function sdnumOf(code: string): string {
  if (code === "General") return `${ENGLISH};`;
  const plain = code.replace(/\\([ ./,:-])/g, "$1");
  const isRussian = formatKindOf(code) === "date" && plain.includes(".");
  return `${ENGLISH};${isRussian ? RUSSIAN : 0};${escapeXml(plain)}`;
}

/** Whether another program could make a number, a date or a formula of a text. */
function canBeMisread(text: string): boolean {
  return (
    /^[\s'$€₽£(]*[-+=.,\d]/.test(text) || isFormulaText(text) || [true, false].some((value) => isNamed(text, value))
  );
}

function isNamed(text: string, value: boolean): boolean {
  return [getLocale(), "en"].some((locale) => localBooleanName(value, locale) === text.trim().toUpperCase());
}

function textHtml(text: string): string {
  if (!text.includes("\n")) return escapeXml(text);
  return text
    .split(/\r?\n/)
    .map((line) => escapeXml(line))
    .join(`<br style="mso-data-placement:same-cell;">`);
}

/** A text with fonts of its own. Nothing for any other. */
function richHtml({ model }: CopiedTable, [sheet, row, col]: CellPath, font: CellLook["font"]): string | undefined {
  const cells = model.worksheet[sheet]!.sheetData;
  if (cells.kindAt(row, col) !== CellKind.SharedString) return undefined;
  const text = model.sst.si.at(cells.numberAt(row, col));
  if (typeof text !== "object" || !text.r.length) return undefined;
  return toFormattedText(CellLooks.of(model).source, text)
    .segments.map(({ text, bold, italic, strikethrough, ...own }) => {
      const { open, close } = fontTags({
        ...font,
        ...own,
        ...(bold !== undefined && { isBold: bold, isItalic: italic!, isStruck: strikethrough! }),
      });
      return open + textHtml(text) + close;
    })
    .join("");
}
