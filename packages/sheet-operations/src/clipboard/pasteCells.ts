import { dateLocaleOf, numberLocaleOf } from "@zorvy/formulas";
import {
  containsCell,
  isSingleCell,
  limitRangeToGrid,
  MAX_COLUMNS,
  MAX_ROWS,
  type Range,
  type RangePath,
  rangeOf,
  toA1Text,
} from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import type { NodeRecord, RichTextNode } from "@zorvy/workbook";
import { intersectsTable } from "../areas/tablesAndPivotTablesOf.ts";
import { type BorderSides, styleWithBorders } from "../borders/borderSides.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { styleWithLinkFormat } from "../formats/linkFormat.ts";
import { type AlignmentChange, styleWithAlignment } from "../formats/setAlignment.ts";
import { styleWithFill } from "../formats/setFill.ts";
import { type FontChange, styleWithFont } from "../formats/setFont.ts";
import { applyNumberFormatCode } from "../formats/setNumberFormat.ts";
import { unfilteredRows } from "../lines/filteredRows.ts";
import { MAX_LINK_LENGTH, MAX_LINKS, removeHyperlinksInPath } from "../links/hyperlinks.ts";
import { removeMerges } from "../merges/unmergeCells.ts";
import { type ColorNode, cellFormatOf, styleAt } from "../styles/cellFormat.ts";
import { styleWholeLines } from "../styles/styleWholeLines.ts";
import { trackTableExtensions } from "../tables/extendTables.ts";
import { readTypedText, type TypedValue } from "../typing/readTypedText.ts";
import { typedTextOptions } from "../typing/typedTextOptions.ts";
import { plainTextOf } from "../values/requireFittingContent.ts";
import { type CellEntry, type CellValue, setCellValues, type ValueRefusal } from "../values/setCellValues.ts";
import { findTableHeaders } from "../values/updateTableHeaders.ts";
import { MAX_PASTED_CELLS } from "./buildClipboardRange.ts";
import { adjustCopiedFormula, type CopiedFormula } from "./copiedFormula.ts";
import { LineList } from "./LineMap.ts";
import { applyPastedTableBorders, outerBordersAt } from "./pastedMerges.ts";
import { getPasteRepeatCount } from "./repeatCount.ts";

/**
 * The formatting of a cell from another program, relative to an unformatted cell. Cells with the same formatting share
 * this object.
 */
export interface PastedFormat {
  /** Whether the cell is formatted as a link, as far as `font` doesn't differ. */
  readonly isLink?: boolean;
  readonly font?: FontChange;
  readonly fill?: ColorNode;
  readonly alignment?: AlignmentChange;
  readonly borders?: BorderSides;
  /** Whether only the font is set, and everything else stays as in the target cell. */
  readonly isAddition?: boolean;
}

/**
 * A cell from another program: its value, or text that is interpreted as if the user had typed it. Without `format`,
 * the target cell keeps its formatting.
 */
export type PastedCell = {
  readonly formatCode?: string;
  readonly format?: PastedFormat;
  /** Replaces the value if everything that the formula refers to exists. */
  readonly formula?: CopiedFormula;
  /** The address of the cell's link. */
  readonly link?: string;
} & ({ readonly value: CellValue } | PastedText);

interface PastedText {
  readonly text: string;
  /** Replaces the text unless it is a number. */
  readonly richText?: NodeRecord<RichTextNode>;
}

export interface PastedTable {
  /** Missing cells at the end of a row are pasted as empty cells. */
  readonly rows: readonly (readonly PastedCell[])[];
  /** Relative to the first cell. */
  readonly merges?: readonly Range[];
  /** Whether the target cells keep their links. */
  readonly keepsLinks?: boolean;
}

type Content = Pick<CellEntry, "value" | "style">;

/** A link of consecutive cells in a column. */
interface PastedLink {
  readonly target: string;
  readonly col: number;
  readonly first: number;
  last: number;
}

const EMPTY_CONTENT: PastedCell = { value: "" };

/**
 * Pastes a table from another program, and returns the range that it fills. It is repeated if the copies fill the
 * selection exactly, and skips filtered-out rows.
 */
export function pasteCells(
  context: InstructionContext,
  selection: RangePath,
  { rows, merges = [], keepsLinks = false }: PastedTable,
): Result<RangePath, ValueRefusal | "paste-leaves-sheet" | "paste-too-large"> {
  const [sheet] = selection;
  const [top, left, bottom, lastCol] = limitRangeToGrid(rangeOf(selection));
  const width = rows.reduce((widest, { length }) => Math.max(widest, length), 1);
  const height = Math.max(rows.length, 1);
  const shown = new LineList(unfilteredRows(context.worksheet(sheet), [top, MAX_ROWS - 1]));
  const selectedRows = Math.max(shown.countBefore(bottom + 1), 1);
  const repeat = getPasteRepeatCount(
    [sheet, top, left, top + height - 1, left + width - 1],
    [sheet, top, left, top + selectedRows - 1, lastCol],
  );
  const [count, right] = [height * repeat.y, left + width * repeat.x - 1];
  if (count > shown.count || right >= MAX_COLUMNS) return refuse("paste-leaves-sheet");
  if (count * width * repeat.x > MAX_PASTED_CELLS) return refuse("paste-too-large");

  const range = [shown.at(0), left, shown.at(count - 1), right] as const;
  const growTables = trackTableExtensions(context, [sheet, ...range]);
  if (!isSingleCell(range) || merges.length > 0) removeMerges(context, [sheet, ...range]);
  if (!keepsLinks)
    for (const [first, last] of shown.slice(0, count))
      removeHyperlinksInPath(context, [sheet, first, left, last, right]);
  const codes = new Map<number, string>();
  const codeOf = (style: number) => {
    if (!codes.has(style)) codes.set(style, cellFormatOf(context.model.styleSheet, style).formatCode);
    return codes.get(style)!;
  };
  const styleOf = styleFinder(context, sheet, codeOf);
  const texts = rows.flatMap((row) => row.flatMap((cell) => ("text" in cell ? cell.text : [])));
  const options = typedTextOptions(context);
  const pastedOptions = {
    ...options,
    numberLocale: numberLocaleOf(texts, options.locale),
    dateLocale: dateLocaleOf(texts, options.locale),
  };
  const readText = ({ text, richText }: PastedText, style: number): TypedValue => {
    // A leading apostrophe only marks text if the user types it.
    const typed = text.startsWith("'") ? { value: text } : readTypedText(text, codeOf(style), pastedOptions);
    return richText && typeof typed.value !== "number" ? { value: richText } : typed;
  };
  const wrapping = new Map<number, number>();
  const withLines = (style: number) => {
    if (!wrapping.has(style)) wrapping.set(style, styleWithAlignment(context, style, { wrapText: true }));
    return wrapping.get(style);
  };
  const contentOf = (row: number, col: number, cell: PastedCell, style: number): Content => {
    const typed = "text" in cell ? readText(cell, style) : undefined;
    const { value, formatCode } = typed ?? { value: (cell as { value: CellValue }).value };
    const own = formatCode ? styleOf(row, col, { ...cell, formatCode }) : style;
    return { value, style: plainTextOf(value)?.includes("\n") ? withLines(own) : own };
  };
  styleWholeLines(context, [sheet, ...range], shown.slice(0, count), (row, col) => {
    const cell = rows[shown.countBefore(row) % height]?.[(col - left) % width] ?? EMPTY_CONTENT;
    const style = styleOf(row, col, cell);
    return contentOf(row, col, cell, style).style ?? style;
  });
  // A single cell can fill a whole column, so its text is only read once, and equal consecutive cells are a single
  // entry.
  const latest: { readonly style: number; readonly content: Content }[] = [];
  const lowest: ((CellEntry & { height: number }) | undefined)[] = [];
  const entries: CellEntry[] = [];
  const isRectangle = range[2] - range[0] + 1 === count;
  const headers = findTableHeaders(context.model, [sheet, ...range]);
  const formulaOf = ({ formula }: PastedCell, row: number, col: number) =>
    formula && !headers.some((header) => containsCell(header.range, row, col))
      ? adjustCopiedFormula(context, formula, [sheet, row, col], { skipsRows: !isRectangle })
      : undefined;
  const lowestLinks: (PastedLink | undefined)[] = [];
  const links: PastedLink[] = [];
  for (let down = 0; down < count; down++) {
    const [row, y] = [shown.at(down), down % height];
    for (let col = left; col <= right; col++) {
      const x = (col - left) % width;
      const cell = rows[y]?.[x] ?? EMPTY_CONTENT;
      const style = styleOf(row, col, cell);
      const formula = formulaOf(cell, row, col);
      // A HYPERLINK formula creates its own link.
      const hasLink = cell.link && cell.link.length <= MAX_LINK_LENGTH && !formula?.includes("HYPERLINK(");
      const target = hasLink ? cell.link : undefined;
      const linkAbove = lowestLinks[col - left];
      if (target && linkAbove?.target === target && linkAbove.last === row - 1) linkAbove.last = row;
      else if (target) links.push((lowestLinks[col - left] = { target, col, first: row, last: row }));
      if (formula) {
        entries.push({ path: [sheet, row, col], value: { formula, keepsStyle: true }, style });
        lowest[col - left] = undefined;
        continue;
      }
      let made = latest[y * width + x];
      if (made?.style !== style) latest[y * width + x] = made = { style, content: contentOf(row, col, cell, style) };
      const { value, style: own } = made.content;
      const above = lowest[col - left];
      const goesOn = above && above.path[1] + above.height === row && above.value === value && above.style === own;
      if (goesOn) above.height++;
      else entries.push((lowest[col - left] = { path: [sheet, row, col], height: 1, value, style: own }));
    }
  }
  const written = setCellValues(context, entries, { isRectangle });
  if (!written.ok) return written;
  if (links.length > MAX_LINKS) return refuse("paste-too-large");
  for (const { target, col, first, last } of links)
    context.append(["worksheet", sheet, "hyperlinks", "hyperlink"], { ref: toA1Text([first, col, last, col]), target });

  for (const [fromRow, fromCol, toRow, toCol] of merges) {
    for (let y = 0; y < repeat.y; y++) {
      for (let x = 0; x < repeat.x; x++) {
        const [first, last] = [shown.at(y * height + fromRow), shown.at(y * height + toRow)];
        const start = left + x * width;
        mergePasted(context, sheet, [first, start + fromCol, last, start + toCol]);
      }
    }
  }
  growTables();
  return ok([sheet, ...range]);
}

/** Returns a function that finds the styles of pasted cells, and caches them. */
function styleFinder(context: InstructionContext, sheet: number, codeOf: (style: number) => string) {
  const styles = new Map<PastedFormat | number, Map<string | undefined, number>>();
  return (row: number, col: number, cell: PastedCell): number => {
    const { format } = cell;
    const own = styleAt(context.worksheet(sheet), row, col);
    // Cells with the text format keep it, for example for article numbers.
    const formatCode = cell.formatCode ?? ("text" in cell && codeOf(own) === "@" ? "@" : undefined);
    const base = format?.isAddition ? styleWithFont(context, own, format.font ?? {}) : (format ?? own);
    let byFormat = styles.get(base);
    if (!byFormat) styles.set(base, (byFormat = new Map()));
    let style = byFormat.get(formatCode);
    if (style === undefined) {
      style = typeof base === "number" ? base : styleOfFormat(context, base);
      if (formatCode) style = applyNumberFormatCode(context, style, formatCode);
      byFormat.set(formatCode, style);
    }
    return style;
  };
}

function styleOfFormat(context: InstructionContext, { isLink, font, fill, alignment, borders }: PastedFormat): number {
  let style = isLink ? styleWithLinkFormat(context, 0) : 0;
  if (font) style = styleWithFont(context, style, font);
  if (fill) style = styleWithFill(context, style, fill);
  if (alignment) style = styleWithAlignment(context, style, alignment);
  return borders ? styleWithBorders(context, style, borders) : style;
}

/** Merges pasted cells and gives the range the outline of its first cell. A table can't have merged cells. */
function mergePasted(context: InstructionContext, sheet: number, range: Range): void {
  if (isSingleCell(range) || intersectsTable(context, [sheet, ...range])) return;
  applyPastedTableBorders(context, sheet, [{ range, borderStyle: outerBordersAt(context, sheet, range[0], range[1]) }]);
  context.append(["worksheet", sheet, "mergeCells", "mergeCell"], { ref: toA1Text(range) });
}
