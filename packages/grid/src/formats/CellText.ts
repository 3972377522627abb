import { type FormattedValue, fitNumberToWidth, isFormulaText, localBooleanName } from "@zorvy/formulas";
import { displayedError, hexOfColor } from "@zorvy/sheet-operations";
import { sum } from "@zorvy/utils";
import { CellKind, type RichTextNode, type SpreadsheetModel, type WorksheetNode } from "@zorvy/workbook";
import { breakCellTextIntoLines, type TextLine, type TextPiece, type TextRun } from "../text/breakCellTextIntoLines.ts";
import { buildCellFont, type CellFont, toDrawnText, widthInCellFont } from "../text/CellFont.ts";
import type { FormattedText } from "../text/FormattedText.ts";
import type { ColorSource, ResolvedCellFormat } from "./ResolvedCellFormat.ts";
import { toFormattedText } from "./toFormattedText.ts";

/**
 * The value of a cell, without its format. Errors have their own type, because their names can also be typed as text.
 */
export type CellValue = number | string | boolean | RichTextNode | ErrorText;

class ErrorText {
  static readonly #known = new Map<string, ErrorText>();
  private constructor(readonly text: string) {}

  /** Returns one object for all errors with the same text. */
  static of(text: string): ErrorText {
    let error = ErrorText.#known.get(text);
    if (!error) ErrorText.#known.set(text, (error = new ErrorText(text)));
    return error;
  }
}

/** The text of a value, cached for all cells that show the same. */
export interface CellText {
  /** The default alignment for the type of the value. */
  readonly side: "left" | "center" | "right";
  readonly runs: readonly TextRun[];
  readonly line: TextLine;
  /** Whether the text never overflows into the next cells, although it isn't a number. */
  readonly staysInside?: boolean;
  /** Set for numbers, which are rounded or shown as "####" instead of being cut off. */
  readonly number?: FormattedValue;
  /** The result of the last wrapping, and its width. */
  wrapped?: { readonly width: number; readonly lines: readonly TextLine[] };
}

/** Returns the value of a cell, or `undefined` if it is empty. A picture has an empty text. */
export function cellValueAt(
  { sst, zorvyRichData }: SpreadsheetModel,
  { sheetData }: WorksheetNode,
  row: number,
  col: number,
) {
  switch (sheetData.kindAt(row, col)) {
    case CellKind.None:
    case CellKind.Blank:
      return undefined;
    case CellKind.Number:
      return sheetData.numberAt(row, col);
    case CellKind.Boolean:
      return sheetData.numberAt(row, col) !== 0;
    case CellKind.SharedString: {
      const item = sst.si.at(sheetData.numberAt(row, col)) ?? "";
      return typeof item === "string" || item.r.length ? item : (item.t?.v_ ?? "");
    }
    case CellKind.InlineString: {
      const item = sheetData.cell(row, col)!.is;
      return item?.r.length ? item : (item?.t?.v_ ?? "");
    }
    case CellKind.Error: {
      const text = sheetData.textAt(row, col) ?? "";
      const { errorType, zorvyVm = "" } = sheetData.cell(row, col)!;
      if (zorvyRichData.richData[zorvyVm]) return "";
      // Files have no error code for this state.
      return ErrorText.of(text === "#N/A" && errorType === "loading" ? "#REQUEST" : text);
    }
    default:
      return sheetData.textAt(row, col) ?? "";
  }
}

export function layOutValue(
  source: ColorSource,
  format: ResolvedCellFormat,
  value: CellValue,
  locale: string,
): CellText {
  const { font } = format;
  if (value instanceof ErrorText) {
    return plainText(displayedError(value.text, locale), font, isFormulaText(value.text) ? "left" : "center");
  }
  if (typeof value === "boolean")
    return { ...plainText(localBooleanName(value, locale), font, "center"), staysInside: true };
  if (typeof value === "object") return richText(toFormattedText(source, value), font);
  const formatted = format.formatValue(value);
  const color = formatColorOf(source, formatted);
  const colored = color ? { ...font, color } : font;
  if (typeof value === "string") return plainText(formatted.value, colored, "left");
  const text = { ...plainText(formatted.value, colored, format.isText ? "left" : "right") };
  return format.isText ? text : { ...text, number: formatted };
}

/** Wraps text to the width of a cell. */
export function wrapCellText(text: CellText, width: number): readonly TextLine[] {
  if (text.wrapped?.width !== width) text.wrapped = { width, lines: breakCellTextIntoLines(text.runs, width) };
  return text.wrapped.lines;
}

/**
 * Returns the line of a number in a cell of this width. A fill character in its format takes the free space. If the
 * number is too wide, it is rounded or replaced by "#".
 */
export function fitNumberLine(text: CellText, space: number): TextLine {
  if (text.wrapped?.width !== space) text.wrapped = { width: space, lines: [fitNumber(text, space)] };
  return text.wrapped.lines[0]!;
}

function fitNumber({ line, runs, number }: CellText, space: number): TextLine {
  const { font } = runs[0]!;
  const { renderedItems } = number!;
  // Column widths assume digits of whole pixels. Real digits can be wider, but have to fit, too.
  const measure = (text: string) => widthInCellFont(text, font) * font.digitShare;
  const isPlain = renderedItems.every(({ type }) => type === "text");
  if (isPlain && line.width * font.digitShare <= space && line.width) return line;
  const items = joinTexts(renderedItems);
  const widths = items.map(({ type, value }) => (type === "align" ? 0 : widthInCellFont(value, font)));
  const rest = space - sum(widths) * font.digitShare;
  if (rest < 0 || isPlain) {
    return breakCellTextIntoLines([{ text: fitNumberToWidth(number!, space, measure), font }])[0]!;
  }
  const pieces: TextPiece[] = [];
  let x = 0;
  for (const [index, { type, value }] of items.entries()) {
    let [text, width] = [value, widths[index]!];
    if (type === "align") {
      text = value.trim() && value.repeat(Math.floor(rest / (widthInCellFont(value, font) || 1)));
      width = rest;
    }
    if (type !== "space" && text) pieces.push({ text, font, x, width: widthInCellFont(text, font) });
    x += width;
  }
  return { ...line, pieces, width: x };
}

/** Text that is drawn at once can be found and copied as a whole in a PDF file. */
function joinTexts(items: FormattedValue["renderedItems"]): FormattedValue["renderedItems"] {
  const joined: FormattedValue["renderedItems"][number][] = [];
  for (const item of items) {
    const before = joined.at(-1);
    if (item.type === "text" && before?.type === "text") {
      joined[joined.length - 1] = { type: "text", value: before.value + item.value };
    } else joined.push(item);
  }
  return joined;
}

function plainText(text: string, font: CellFont, side: CellText["side"]): CellText {
  const runs = [{ text: toDrawnText(text, font), font }];
  return { side, runs, line: breakCellTextIntoLines(runs)[0]! };
}

function richText({ segments }: FormattedText, outer: CellFont): CellText {
  const runs = segments.map((segment): TextRun => {
    const { text, bold, italic, strikethrough, underline, fontFamily, fontSize, color, vertAlign } = segment;
    const font = buildCellFont({
      fontFamily: fontFamily ?? outer.fontFamily,
      fontSize: fontSize ?? outer.fontSize,
      color: color ?? outer.color,
      isBold: bold ?? outer.isBold,
      isItalic: italic ?? outer.isItalic,
      isStruck: strikethrough ?? outer.isStruck,
      underline: underline ?? outer.underline,
      // A run with its own font doesn't inherit superscript or subscript from its cell.
      vertAlign: vertAlign ?? (bold === undefined ? outer.vertAlign : "baseline"),
    });
    return { text: toDrawnText(text, font), font };
  });
  if (!runs.length) return plainText("", outer, "left");
  return { side: "left", runs, line: breakCellTextIntoLines(runs)[0]! };
}

const NAMED_COLORS: Readonly<Record<string, string>> = {
  black: "#000000",
  blue: "#0000ff",
  cyan: "#00ffff",
  green: "#00ff00",
  magenta: "#ff00ff",
  red: "#ff0000",
  white: "#ffffff",
  yellow: "#ffff00",
};
/** Number formats count the colours of the palette from the first one after the basic colours. */
const FIRST_OF_PALETTE = 7;

/** Returns the colour that a number format gives to a value, which replaces the font colour. */
export function formatColorOf(source: ColorSource, { color }: FormattedValue): string | undefined {
  if (color === undefined) return undefined;
  const hex = typeof color === "number" && hexOfColor(source, { indexed: color + FIRST_OF_PALETTE });
  return hex ? `#${hex}` : NAMED_COLORS[color];
}
