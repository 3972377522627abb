import type { Box } from "@zorvy/graphics";
import { MAX_COLUMNS, MAX_ROWS, type Range } from "@zorvy/ranges";
import {
  columnRuns,
  type FormatChange,
  listLookFinder,
  listViewOf,
  type MergedRange,
  mergeIndexOf,
  styleAt,
  validationIndexOf,
} from "@zorvy/sheet-operations";
import { CellKind, memoizeByObject, type WorksheetNode } from "@zorvy/workbook";
import { getRangeRect } from "../geometry/getRangeRect.ts";
import type { LineOffsets } from "../geometry/LineOffsets.ts";
import type { CellLook } from "../looks/CellLook.ts";
import { CellLooks } from "../looks/CellLooks.ts";
import type { SheetView } from "../scene/SheetView.ts";

/** The visible rows or columns, and on a screen one more on each side, whose borders reach into the view. */
interface SeenLines {
  readonly indexes: readonly number[];
  /** The start of each row or column, and the end of the last one. */
  readonly edges: readonly number[];
}

/** The cells of a view with their formats. Methods take indexes in `rows` and `columns` unless they say otherwise. */
export class SeenCells {
  readonly worksheet: WorksheetNode;
  /** The sheet with the data validations to show, including one that isn't saved yet. */
  readonly validated: WorksheetNode;
  readonly looks: CellLooks;
  readonly rows: SeenLines;
  readonly columns: SeenLines;
  readonly merges: readonly MergedRange[];
  readonly #looks: readonly CellLook[];
  /** Whether a cell is merged with its left neighbour, or with the one above. */
  readonly #isJoinedLeft: Uint8Array;
  readonly #isJoinedTop: Uint8Array;
  /** Whether text overflows across the left edge of a cell. */
  readonly #isCrossedLeft: Uint8Array;
  readonly #isMerged: Uint8Array;
  readonly #hasPictures: boolean;
  readonly #findListLook: ReturnType<typeof listLookFinder>;
  readonly #mayHaveLists: boolean;

  constructor(readonly view: SheetView) {
    const { model, modelWithDraft = model, sheet, geometry, origin, range, isPaper = false } = view;
    this.worksheet = model.worksheet[sheet]!;
    this.looks = CellLooks.of(model);
    this.validated = modelWithDraft.worksheet[sheet]!;
    this.#findListLook = listLookFinder(modelWithDraft, sheet);
    this.rows = seenLines(geometry.rs, range[0], range[2], MAX_ROWS, origin.y, isPaper);
    this.columns = seenLines(geometry.cs, range[1], range[3], MAX_COLUMNS, origin.x, isPaper);
    this.#hasPictures = Object.keys(model.zorvyRichData.richData).length > 0;
    const [rows, columns] = [this.rows.indexes, this.columns.indexes];
    const size = rows.length * columns.length;
    this.#isJoinedLeft = new Uint8Array(size);
    this.#isJoinedTop = new Uint8Array(size);
    this.#isCrossedLeft = new Uint8Array(size);
    this.#isMerged = new Uint8Array(size);
    this.merges = size ? mergeIndexOf(this.worksheet).search(this.range) : [];
    const isValidated = () => this.merges.length > 0 || validationIndexOf(this.validated).meets(this.range);
    this.#mayHaveLists = size > 0 && !isPaper && isValidated();
    this.#looks = this.#findLooks();
    for (const { range } of this.merges) this.#join(range);
  }

  /** The range of all these cells, including the ones just outside the view. */
  get range(): Range {
    const [rows, columns] = [this.rows.indexes, this.columns.indexes];
    return [rows[0]!, columns[0]!, rows.at(-1)!, columns.at(-1)!];
  }

  lookAt(row: number, column: number): CellLook {
    return this.#looks[row * this.columns.indexes.length + column]!;
  }

  isMerged(row: number, column: number): boolean {
    return this.#isMerged[row * this.columns.indexes.length + column] === 1;
  }

  /** Whether the cell at this row and column of the sheet is merged. */
  isMergedAt(row: number, col: number): boolean {
    return this.worksheet.mergeCells.mergeCell.length > 0 && mergeIndexOf(this.worksheet).meets([row, col, row, col]);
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

  isCrossedLeft(row: number, column: number): boolean {
    return this.#isCrossedLeft[row * this.columns.indexes.length + column] === 1;
  }

  /** Marks columns of a row that text overflows across, so that no grid lines are painted between them. */
  crossColumns(row: number, first: number, last: number): void {
    const { indexes } = this.columns;
    for (let column = 1; column < indexes.length; column++) {
      if (indexes[column]! > first && indexes[column]! <= last) this.#isCrossedLeft[row * indexes.length + column] = 1;
    }
  }

  /** The box of an unmerged cell. */
  boxAt(row: number, column: number): Box {
    const [x, y] = [this.columns.edges[column]!, this.rows.edges[row]!];
    return { x, y, width: this.columns.edges[column + 1]! - x, height: this.rows.edges[row + 1]! - y };
  }

  /** Visits all these cells with their boxes. A merged range is visited once, by its first cell. */
  eachBox(visit: (row: number, col: number, box: Box) => void): void {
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
  lookOf(row: number, col: number): CellLook {
    return this.#lookWith(styleAt(this.worksheet, row, col), row, col);
  }

  #lookWith(style: number, row: number, col: number): CellLook {
    const look = this.looks.get(style, this.#changesAt(row, col));
    return look.fill && this.view.isPaper && this.#isUnanswered(row, col) ? { ...look, fill: undefined } : look;
  }

  /** Whether the cell has an AI formula without a result. It is printed without a fill. */
  #isUnanswered(row: number, col: number): boolean {
    const { sheetData } = this.worksheet;
    return !!sheetData.formulaAt(row, col) && (sheetData.cell(row, col)?.ai ?? "done") !== "done";
  }

  /** The colour of the chip behind a value from a drop-down list. */
  chipAt(row: number, col: number): string | undefined {
    return this.#findListLook?.(row, col)?.chip;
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
    const list = this.#findListLook?.(row, col)?.changes;
    return list && changes?.length ? joined(changes)(list) : (list ?? changes);
  }

  /** The name of the picture that a cell shows in place of text. Few workbooks have such cells. */
  pictureAt(row: number, col: number): string | undefined {
    if (!this.#hasPictures) return undefined;
    const name = this.worksheet.sheetData.cell(row, col)?.zorvyVm;
    return name && this.view.model.zorvyRichData.richData[name] ? name : undefined;
  }

  #findLooks(): CellLook[] {
    const { sheetData } = this.worksheet;
    const found: CellLook[] = [];
    const inherited = this.#columnStyles();
    for (const row of this.rows.indexes) {
      const { customFormat, s = 0 } = sheetData.rowProperties(row) ?? {};
      for (const [at, col] of this.columns.indexes.entries()) {
        const isCell = sheetData.kindAt(row, col) !== CellKind.None;
        const style = isCell ? (sheetData.styleAt(row, col) ?? 0) : customFormat ? s : inherited[at]!;
        found.push(this.#lookWith(style, row, col));
      }
    }
    return found;
  }

  /** The styles of columns, for cells without an entry in the file and without a row style. */
  #columnStyles(): number[] {
    const { indexes } = this.columns;
    if (!indexes.length) return [];
    const runs = columnRuns(this.worksheet, [indexes[0]!, indexes.at(-1)!]);
    return indexes.map((col) => runs.find(({ last }) => last >= col)?.column?.style ?? 0);
  }

  #join([top, left, bottom, right]: Range): void {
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

/** Memoized, because `CellLooks` compares lists of changes by identity. */
const joined = memoizeByObject((first: readonly FormatChange[]) =>
  memoizeByObject((second: readonly FormatChange[]) => [...first, ...second]),
);

function seenLines(
  offsets: LineOffsets,
  first: number,
  last: number,
  count: number,
  origin: number,
  isPaper: boolean,
): SeenLines {
  const indexes: number[] = [];
  for (let line = first; line <= last; line++) if (!offsets.isHidden(line)) indexes.push(line);
  const before = isPaper ? undefined : nextShown(offsets, first - 1, -1, count);
  const after = isPaper ? undefined : nextShown(offsets, last + 1, 1, count);
  if (before !== undefined) indexes.unshift(before);
  if (after !== undefined) indexes.push(after);
  const edges = indexes.map((line) => offsets.at(line) - origin);
  if (indexes.length) edges.push(offsets.at(indexes.at(-1)! + 1) - origin);
  return { indexes, edges };
}

/** Limits the search across hidden rows or columns. */
const FARTHEST = 1000;

function nextShown(offsets: LineOffsets, from: number, step: number, count: number): number | undefined {
  for (let line = from, steps = 0; line >= 0 && line < count && steps < FARTHEST; line += step, steps++)
    if (!offsets.isHidden(line)) return line;
  return undefined;
}
