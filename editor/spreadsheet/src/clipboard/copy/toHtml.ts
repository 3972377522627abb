/*
 * Turns a copied table and its displayed texts into a complete HTML document. Each cell gets its
 * contents, formatting, exact value, formula and link from the model, while the table decides
 * which rows, columns and merged ranges take part. Formatting passes through a writer that gathers
 * CSS rules as the cells are written, so the style sheet is complete only after the last row.
 * Number formats are converted once per style index and reused.
 */
import { FORMAT_COLOR_ATTRIBUTE } from "@zorvy/editor-shared/clipboard";
import { isOpenable } from "@zorvy/editor-shared/links";
import { formatKindOf, isFormulaText, localBooleanName, START_OF_1904 } from "@zorvy/formulas";
import {
  CellFormatResolver,
  columnOffsets,
  fontUnitsOf,
  formatColorOf,
  type ResolvedCellFormat,
  toFormattedText,
} from "@zorvy/grid";
import { getLocale } from "@zorvy/i18n";
import { cellText } from "@zorvy/ranges";
import {
  type CellCondition,
  cellFormatOf,
  copiedFormulaAt,
  defaultCellFont,
  localFormatCode,
  styleAt,
} from "@zorvy/sheet-operations";
import { escapeHtml, escapeXml } from "@zorvy/utils";
import { CellKind, richTextAt, type SpreadsheetModel } from "@zorvy/workbook";
import { CELL_LINE_BREAK } from "../../cellEditor/RichTextInput.ts";
import { linkAt } from "../../links/cellLinks.ts";
import {
  BOOLEAN_FORMAT,
  CELL_FORMULA_ATTRIBUTE,
  TABLE_CSS_ATTRIBUTE,
  TABLE_TOKEN_ATTRIBUTE,
} from "../clipboardHtml.ts";
import { CellFormatWriter, fontTags } from "./CellFormatWriter.ts";
import type { CopiedTable } from "./CopiedTable.ts";
import { writeSdnum } from "./writeSdnum.ts";

/** In a larger table, cells don't repeat their font: that would double the time that browsers need to read it. */
const MAX_CELLS_WITH_FONT = 20_000;

/** The width in pixels of a hidden column, which other programs show. */
const HIDDEN_COLUMN_WIDTH = 64;

interface HtmlOptions {
  /** The value of the attribute `TABLE_TOKEN_ATTRIBUTE`. */
  token?: string;
  /**
   * Supplies the changes by conditional formats. Without it, cells are written with their own
   * style only.
   */
  conditionAt?: (row: number, col: number) => CellCondition | undefined;
}

/**
 * Returns copied cells as an HTML table for other programs and windows. `sdval` contains the exact value of a cell, and
 * `sdnum` its number format. A cell without `sdval` is text.
 */
export function toHtml(
  table: CopiedTable,
  texts: readonly (readonly string[])[],
  { token = "", conditionAt }: HtmlOptions = {},
): string {
  const { model, sheet, worksheet, hasColumnGaps, hasRowGaps } = table;
  const { sheetData } = worksheet;
  const looks = CellFormatResolver.of(model);
  // A table of 200 by 100 cells is not large yet, one of 201 by 100 is. In a large one, cells
  // whose font has the family, size and color of style 0 get no `font` element.
  const isLarge = table.rows.length * table.columns.length > MAX_CELLS_WITH_FONT;
  const writer = new CellFormatWriter(isLarge ? looks.resolve(0).font : undefined);
  const formats = new FormatWriter(model);

  const formulaAttribute = (row: number, col: number) => {
    // Columns 2, 3 and 5 have a gap, and then no formula is written at all. Gaps between rows are
    // passed on to `copiedFormulaAt` instead.
    const formula = hasColumnGaps ? undefined : copiedFormulaAt(model, [sheet, row, col], { skipsRows: hasRowGaps });
    return formula ? ` ${CELL_FORMULA_ATTRIBUTE}="${escapeXml(cellText(row, col) + formula.text)}"` : "";
  };
  const cellHtml = (row: number, col: number, text: string) => {
    const merged = table.mergeAt(row, col);
    // The `rowspan` and `colspan` of the first cell already fill this place, so another `td` would
    // push the rest of the row to the right.
    if (merged === null) return "";
    // The first row of a merged range may be filtered out. If rows 4 to 6 are merged and 4 is
    // hidden, the cell is written in row 5 with a row span of 2, but its contents and style are
    // still those of row 4.
    const [top, left] = merged ? [merged.row, merged.col] : [row, col];
    const style = styleAt(worksheet, top, left);
    const { code, isDate, sdnum } = formats.of(style);
    const format = looks.resolve(style, conditionAt?.(top, left)?.changes);
    // Outside merged ranges this must be the same object as `format`, because the writer compares
    // the borders by identity to recognize a cell without a separate end.
    const end = merged ? looks.resolve(styleAt(worksheet, ...merged.last)) : format;
    const { attributes, open, close } = writer.write(style, format, code, end.border);
    const spans = merged ? ` rowspan=${merged.rowSpan} colspan=${merged.colSpan}` : "";
    const kind = sheetData.kindAt(top, left);
    const formula = formulaAttribute(top, left);
    // Cells without contents still carry their formatting and formula.
    if (kind <= CellKind.Blank) return `<td${spans}${attributes}${formula}></td>`;
    let content = richHtml(table, [top, left], format.font, writer.plain) || open + textHtml(text) + close;
    let value = "";
    if (kind === CellKind.Number) {
      const number = sheetData.numberAt(top, left);
      // A color from the number format goes inside the tags of the font, so that it wins over the
      // font color. The additional attribute marks where it came from.
      const color = formatColorOf(looks.source, format.formatValue(number));
      if (color)
        content = `${open}<font color="${color}" ${FORMAT_COLOR_ATTRIBUTE}="${color}">${textHtml(text)}</font>${close}`;
      // For General, `sdnum` also depends on the displayed text, so the one stored for the style
      // can't be used.
      const shown = code === "General" ? writeSdnum(code, text) : sdnum;
      // Only dates are shifted: in a workbook that counts from 1904, day 0 becomes
      // `START_OF_1904`, but a plain 0 stays 0.
      value = ` sdval="${number + (isDate ? formats.dateShift : 0)}" sdnum="${shown}"`;
    } else if (kind === CellKind.Boolean) {
      value = ` sdval="${sheetData.numberAt(top, left)}" sdnum="${writeSdnum(BOOLEAN_FORMAT)}"`;
    } else if (canBeMisread(text)) value = ` sdnum="${writeSdnum("@")}"`;
    const { address = "" } = linkAt(model, table.sheet, [top, left, top, left]) ?? {};
    const linked = isOpenable(address) ? `<a href="${escapeXml(address)}">${content}</a>` : content;
    return `<td${spans}${attributes}${value}${formula}>${linked}</td>`;
  };
  const rows = table.rows.map(
    (row, at) => `<tr>${table.columns.map((col, across) => cellHtml(row, col, texts[at]![across]!)).join("")}</tr>`,
  );
  const widths = columnOffsets(worksheet, fontUnitsOf(defaultCellFont(model.styleSheet)), 0);
  // A hidden column has the size 0, which `||` replaces.
  const columns = table.columns.map((col) => `<col width=${widths.sizeOf(col) || HIDDEN_COLUMN_WIDTH}>`);
  // Must be read after the rows are built, because `cellHtml` adds the rules.
  const { css } = writer;
  return `<html><head><meta charset="utf-8"><style>${css}</style></head><body><table cellspacing=0 border=0 ${TABLE_CSS_ATTRIBUTE}="${escapeXml(css)}" ${TABLE_TOKEN_ATTRIBUTE}="${token}">${columns.join("")}${rows.join("\n")}</table></body></html>`;
}

/** Writes the number formats of a workbook. Each is converted once. */
class FormatWriter {
  /** Dates in HTML are counted from 1900. */
  readonly dateShift: number;
  /**
   * Indexed by style, with holes for styles that no written cell has.
   */
  readonly #formats: { code: string; isDate: boolean; sdnum: string }[] = [];

  constructor(private readonly model: SpreadsheetModel) {
    this.dateShift = model.workbook.workbookPr?.date1904 ? START_OF_1904 : 0;
  }

  of(style: number) {
    return (this.#formats[style] ??= this.#write(style));
  }

  #write(style: number) {
    const format = cellFormatOf(this.model.styleSheet, style);
    const code = localFormatCode(format, getLocale());
    const isDate = formatKindOf(code) === "date";
    // `code` is the stored format code, which the CSS and the comparison with General use. `sdnum`
    // and the date check are based on the localized code.
    return { code: format.formatCode, isDate, sdnum: writeSdnum(code) };
  }
}

/** Whether another program could read text as a number, a date, a boolean or a formula. */
function canBeMisread(text: string): boolean {
  // Spaces, apostrophes, currency signs and opening parentheses may precede the first significant
  // character: `(12)`, `$-5` and `007` match, `Room 5` does not. Matching text is marked with the
  // format `@`.
  return (
    /^[\s'$€₽£(]*[-+=.,\d]/.test(text) || isFormulaText(text) || [true, false].some((value) => isNamed(text, value))
  );
}

function isNamed(text: string, value: boolean): boolean {
  // English names count in every locale. Case and outer spaces are ignored, so ` true ` is treated
  // like `TRUE`.
  return [getLocale(), "en"].some((locale) => localBooleanName(value, locale) === text.trim().toUpperCase());
}

function textHtml(text: string): string {
  if (!text.includes("\n")) return escapeHtml(text);
  // Lines are escaped before they are joined, otherwise the markup of the line break would be
  // escaped too.
  return text.split(/\r?\n/).map(escapeHtml).join(CELL_LINE_BREAK);
}

/** Returns the HTML of rich text, or `undefined` for cells without it. */
function richHtml(
  { model, sheet }: CopiedTable,
  [row, col]: readonly [number, number],
  font: ResolvedCellFormat["font"],
  plain: ResolvedCellFormat["font"] | undefined,
): string | undefined {
  const text = richTextAt(model, [sheet, row, col]);
  if (!text) return undefined;
  return toFormattedText(CellFormatResolver.of(model).source, text)
    .segments.map(({ text, bold, italic, strikethrough, ...own }) => {
      // Properties of a segment override the font of the cell. Bold, italic and strikethrough come
      // as a group: if `bold` is undefined, the segment keeps all three from the cell.
      const { open, close } = fontTags(
        {
          ...font,
          ...own,
          ...(bold !== undefined && { isBold: bold, isItalic: italic!, isStruck: strikethrough! }),
        },
        plain,
      );
      return open + textHtml(text) + close;
    })
    .join("");
}
