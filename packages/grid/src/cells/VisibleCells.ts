import type { Box } from "@zorvy/graphics";
import { MAX_COLUMNS, MAX_ROWS, type Range } from "@zorvy/ranges";
import {
  columnSpans,
  type FormatChange,
  listFormatFinder,
  listViewOf,
  type MergedRange,
  mergeIndexOf,
  styleAt,
  validationIndexOf,
} from "@zorvy/sheet-operations";
import { CellKind, memoizeByObject, type WorksheetNode } from "@zorvy/workbook";
import { CellFormatResolver } from "../formats/CellFormatResolver.ts";
import type { ResolvedCellFormat } from "../formats/ResolvedCellFormat.ts";
import { getRangeRect } from "../geometry/getRangeRect.ts";
import type { LineOffsets } from "../geometry/LineOffsets.ts";
import type { SheetView } from "../scene/SheetView.ts";

/** The visible rows or columns, and on a screen one more on each side, whose borders reach into the view. */
interface VisibleLines {
  readonly indexes: readonly number[];
  /** The start of each row or column, and the end of the last one. */
  readonly edges: readonly number[];
}

/** The cells of a view with their formats. Methods take indexes in `rows` and `columns` unless they say otherwise. */
export class VisibleCells {
  readonly worksheet: WorksheetNode;
  /** The sheet with the data validations to show, including one that isn't saved yet. */
  readonly validated: WorksheetNode;
  readonly formatResolver: CellFormatResolver;
  readonly rows: VisibleLines;
  readonly columns: VisibleLines;
  readonly merges: readonly MergedRange[];
  readonly #formats: readonly ResolvedCellFormat[];
  /** Whether a cell is merged with its left neighbour, or with the one above. */
  readonly #isJoinedLeft: Uint8Array;
  readonly #isJoinedTop: Uint8Array;
  /** Whether text overflows across the left edge of a cell. */
  readonly #hasOverflowAtLeft: Uint8Array;
  readonly #isMerged: Uint8Array;
  readonly #hasPictures: boolean;
  readonly #findListFormat: ReturnType<typeof listFormatFinder>;
  readonly #mayHaveLists: boolean;

  constructor(readonly view: SheetView) {
    const { model, modelWithDraft = model, sheet, geometry, origin, range, isPaper = false } = view;
    this.worksheet = model.worksheet[sheet]!;
    this.formatResolver = CellFormatResolver.of(model);
    this.validated = modelWithDraft.worksheet[sheet]!;
    this.#findListFormat = listFormatFinder(modelWithDraft, sheet);
    this.rows = findVisibleLines(geometry.rs, range[0], range[2], MAX_ROWS, origin.y, isPaper);
    this.columns = findVisibleLines(geometry.cs, range[1], range[3], MAX_COLUMNS, origin.x, isPaper);
    this.#hasPictures = Object.keys(model.zorvyRichData.richData).length > 0;
    const [rows, columns] = [this.rows.indexes, this.columns.indexes];
    const size = rows.length * columns.length;
    this.#isJoinedLeft = new Uint8Array(size);
    this.#isJoinedTop = new Uint8Array(size);
    this.#hasOverflowAtLeft = new Uint8Array(size);
    this.#isMerged = new Uint8Array(size);
    this.merges = size ? mergeIndexOf(this.worksheet).search(this.range) : [];
    const isValidated = () => this.merges.length > 0 || validationIndexOf(this.validated).intersects(this.range);
    this.#mayHaveLists = size > 0 && !isPaper && isValidated();
    this.#formats = this.#resolveFormats();
    for (const { range } of this.merges) this.#markMerged(range);
  }

  /** The range of all these cells, including the ones just outside the view. */
  get range(): Range {
    const [rows, columns] = [this.rows.indexes, this.columns.indexes];
    return [rows[0]!, columns[0]!, rows.at(-1)!, columns.at(-1)!];
  }

  formatAt(row: number, column: number): ResolvedCellFormat {
    return this.#formats[row * this.columns.indexes.length + column]!;
  }

  isMerged(row: number, column: number): boolean {
    return this.#isMerged[row * this.columns.indexes.length + column] === 1;
  }

  /** Whether the cell at this row and column of the sheet is merged. */
  isMergedAt(row: number, col: number): boolean {
    return (
      this.worksheet.mergeCells.mergeCell.length > 0 && mergeIndexOf(this.worksheet).intersects([row, col, row, col])
    );
  }

  isJoinedLeft(row: number, column: number): boolean {
    return this.#isJoinedLeft[row * this.columns.indexes.length + column] === 1;
  }

  isJoinedTop(row: number, column: number): boolean {
    return this.#isJoinedTop[row * this.columns.indexes.length + column] === 1;
  }

  /** Whether the file has an entry for the cell. Other cells get their formatting from their row or column. */
  hasOwnFormat(row: number, column: number): boolean {
    return this.worksheet.sheetData.kindAt(this.rows.indexes[row]!, this.columns.indexes[column]!) !== CellKind.None;
  }

  hasOverflowAtLeft(row: number, column: number): boolean {
    return this.#hasOverflowAtLeft[row * this.columns.indexes.length + column] === 1;
  }

  /** Marks columns of a row that text overflows across, so that no grid lines are painted between them. */
  markOverflow(row: number, first: number, last: number): void {
    const { indexes } = this.columns;
    for (let column = 1; column < indexes.length; column++) {
      if (indexes[column]! > first && indexes[column]! <= last)
        this.#hasOverflowAtLeft[row * indexes.length + column] = 1;
    }
  }

  /** The box of an unmerged cell. */
  boxAt(row: number, column: number): Box {
    const [x, y] = [this.columns.edges[column]!, this.rows.edges[row]!];
    return { x, y, width: this.columns.edges[column + 1]! - x, height: this.rows.edges[row + 1]! - y };
  }

  /** Visits all these cells with their boxes. A merged range is visited once, by its first cell. */
  forEachBox(visit: (row: number, col: number, box: Box) => void): void {
    const { rows, columns, view } = this;
    for (const [row, rowIndex] of rows.indexes.entries()) {
      for (const [column, col] of columns.indexes.entries())
        if (!this.isMerged(row, column)) visit(rowIndex, col, this.boxAt(row, column));
    }
    for (const { range } of this.merges) {
      const { x, y, ...size } = getRangeRect(range, view.geometry);
      visit(range[0], range[1], { ...size, x: x - view.origin.x, y: y - view.origin.y });
    }
  }

  /** The resolved format of the cell at this row and column of the sheet. */
  formatOfCell(row: number, col: number): ResolvedCellFormat {
    return this.#resolveFormat(styleAt(this.worksheet, row, col), row, col);
  }

  #resolveFormat(style: number, row: number, col: number): ResolvedCellFormat {
    const format = this.formatResolver.resolve(style, this.#changesAt(row, col));
    return format.fill && this.view.isPaper && this.#isPendingAiCell(row, col)
      ? { ...format, fill: undefined }
      : format;
  }

  /** Whether the cell has an AI formula without a result. It is printed without a fill. */
  #isPendingAiCell(row: number, col: number): boolean {
    const { sheetData } = this.worksheet;
    return !!sheetData.formulaAt(row, col) && (sheetData.cell(row, col)?.ai ?? "done") !== "done";
  }

  /** The colour of the chip behind a value from a drop-down list. */
  chipAt(row: number, col: number): string | undefined {
    return this.#findListFormat?.(row, col)?.chip;
  }

  /** The button that opens the drop-down list of a cell. There are none on paper. */
  listViewAt(row: number, col: number): "chip" | "arrow" | undefined {
    if (!this.#mayHaveLists) return undefined;
    const view = listViewOf(validationIndexOf(this.validated).search([row, col, row, col])[0]?.node);
    return view === "text" ? undefined : view;
  }

  /** Conditional formats take precedence over the colours of lists. */
  #changesAt(row: number, col: number): readonly FormatChange[] | undefined {
    const changes = this.view.conditionAt?.(row, col)?.changes;
    const list = this.#findListFormat?.(row, col)?.changes;
    return list && changes?.length ? joinChanges(changes)(list) : (list ?? changes);
  }

  /** The name of the picture that a cell shows in place of text. Few workbooks have such cells. */
  pictureAt(row: number, col: number): string | undefined {
    if (!this.#hasPictures) return undefined;
    const name = this.worksheet.sheetData.cell(row, col)?.zorvyVm;
    return name && this.view.model.zorvyRichData.richData[name] ? name : undefined;
  }

  #resolveFormats(): ResolvedCellFormat[] {
    const { sheetData } = this.worksheet;
    const found: ResolvedCellFormat[] = [];
    const inherited = this.#columnStyles();
    for (const row of this.rows.indexes) {
      const { customFormat, s = 0 } = sheetData.rowProperties(row) ?? {};
      for (const [at, col] of this.columns.indexes.entries()) {
        const isCell = sheetData.kindAt(row, col) !== CellKind.None;
        const style = isCell ? (sheetData.styleAt(row, col) ?? 0) : customFormat ? s : inherited[at]!;
        found.push(this.#resolveFormat(style, row, col));
      }
    }
    return found;
  }

  /** The styles of columns, for cells without an entry in the file and without a row style. */
  #columnStyles(): number[] {
    const { indexes } = this.columns;
    if (!indexes.length) return [];
    const runs = columnSpans(this.worksheet, [indexes[0]!, indexes.at(-1)!]);
    return indexes.map((col) => runs.find(({ last }) => last >= col)?.column?.style ?? 0);
  }

  #markMerged([top, left, bottom, right]: Range): void {
    const [rows, columns] = [this.rows.indexes, this.columns.indexes];
    for (const [row, rowIndex] of rows.entries()) {
      if (rowIndex < top || rowIndex > bottom) continue;
      for (const [column, columnIndex] of columns.entries()) {
        if (columnIndex < left || columnIndex > right) continue;
        const at = row * columns.length + column;
        this.#isMerged[at] = 1;
        if (column > 0 && columns[column - 1]! >= left) this.#isJoinedLeft[at] = 1;
        if (row > 0 && rows[row - 1]! >= top) this.#isJoinedTop[at] = 1;
      }
    }
  }
}

/** Memoized, because `CellFormatResolver` compares lists of changes by identity. */
const joinChanges = memoizeByObject((first: readonly FormatChange[]) =>
  memoizeByObject((second: readonly FormatChange[]) => [...first, ...second]),
);

function findVisibleLines(
  offsets: LineOffsets,
  first: number,
  last: number,
  count: number,
  origin: number,
  isPaper: boolean,
): VisibleLines {
  const indexes: number[] = [];
  for (let line = first; line <= last; line++) if (!offsets.isHidden(line)) indexes.push(line);
  const before = isPaper ? undefined : nextVisibleLine(offsets, first - 1, -1, count);
  const after = isPaper ? undefined : nextVisibleLine(offsets, last + 1, 1, count);
  if (before !== undefined) indexes.unshift(before);
  if (after !== undefined) indexes.push(after);
  const edges = indexes.map((line) => offsets.at(line) - origin);
  if (indexes.length) edges.push(offsets.at(indexes.at(-1)! + 1) - origin);
  return { indexes, edges };
}

/** Limits the search across hidden rows or columns. */
const MAX_HIDDEN_LINES = 1000;

function nextVisibleLine(offsets: LineOffsets, from: number, step: number, count: number): number | undefined {
  for (let line = from, steps = 0; line >= 0 && line < count && steps < MAX_HIDDEN_LINES; line += step, steps++)
    if (!offsets.isHidden(line)) return line;
  return undefined;
}
