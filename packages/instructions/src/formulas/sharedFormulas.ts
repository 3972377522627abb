import { shiftFormulaRelative } from "@zorvy/formulas";
import { containsCell, type Range } from "@zorvy/ranges";
import {
  CellKind,
  CellStore,
  type Cells,
  type FormulaNode,
  memoizeByObject,
  type WorkbookDraft,
  type WritableCells,
} from "@zorvy/workbook";
import type { EditInstruction } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";

export type CellPosition = readonly [row: number, col: number];

/** The cells that share a formula. Only the first one has its text. */
export interface SharedFormula {
  readonly first: CellPosition;
  readonly formula: FormulaNode;
  readonly members: readonly CellPosition[];
}

/** Returns the shared formulas of a store by `si`, if the store contains their text. */
export function findSharedFormulas(cells: Cells): Map<number | undefined, SharedFormula> {
  const members = new Map<number | undefined, CellPosition[]>();
  const found = new Map<number | undefined, SharedFormula>();
  cells.walkFormulas((row, col, formula) => {
    if (formula.t !== "shared") return;
    let places = members.get(formula.si);
    if (!places) members.set(formula.si, (places = []));
    places.push([row, col]);
    if (formula.v_ && !found.has(formula.si)) found.set(formula.si, { first: [row, col], formula, members: places });
  });
  return found;
}

const sharedFormulasOf = memoizeByObject(findSharedFormulas);

/** Returns the formula of a cell without "=". The text of a shared formula is adjusted for the cell. */
export function formulaTextAt(cells: Cells, row: number, col: number): string | undefined {
  const formula = cells.formulaAt(row, col);
  if (formula?.t !== "shared") return formula?.v_;
  const shared = sharedFormulasOf(cells).get(formula.si);
  return shared ? shiftFormulaRelative(shared.formula.v_, shared.first, [row, col]) : formula.v_;
}

/** Gives each cell of a shared formula its own copy. */
export function unshare(cells: WritableCells, { first, formula, members }: SharedFormula): void {
  for (const place of members) {
    const { t: _t, si: _si, ref: _ref, ...own } = cells.formulaAt(...place)!;
    cells.setFormula(...place, { ...own, v_: shiftFormulaRelative(formula.v_, first, place) });
  }
}

export function unshareAll(cells: WritableCells): void {
  for (const shared of findSharedFormulas(cells).values()) unshare(cells, shared);
}

/** Returns a copy in which no cells share a formula, so that they can be used separately. */
export function expandSharedFormulas(cells: Cells): CellStore {
  const copy = CellStore.fork(cells);
  for (const shared of findSharedFormulas(copy).values()) if (shared.members.length > 1) unshare(copy, shared);
  return copy;
}

/** Stores formulas that are about to be changed, for the rollback. */
export class SavedFormulas {
  readonly #saved = new CellStore();

  constructor(
    private readonly sheet: number,
    private readonly cells: Cells,
  ) {}

  save(places: readonly CellPosition[]): void {
    for (const [row, col] of places) this.#saved.setCell(row, col, this.cells.cell(row, col));
  }

  get rollback(): EditInstruction[] {
    const area = this.#saved.usedArea;
    return area
      ? [{ t: SheetOp.UpdateCells, path: [this.sheet, ...area], rows: this.#saved, sparse: true, sideEffect: true }]
      : [];
  }
}

/**
 * Replaces shared formulas with individual ones if new content would break them. `range` is completely replaced;
 * without it, only the cells in `content` are. A new cell that refers to a shared formula gets the existing formula of
 * its position, and new text for the first cell of a shared formula applies to all its cells.
 */
export function unshareBeforeWriting(
  draft: WorkbookDraft,
  sheet: number,
  content: WritableCells,
  range: Range | undefined,
): EditInstruction[] {
  const cells = draft.cells(sheet)!;
  const brought = findSharedFormulas(content);
  const isWritten = (row: number, col: number) =>
    range ? containsCell(range, row, col) : content.kindAt(row, col) !== CellKind.None;
  const isChanged = (row: number, col: number) => {
    const [formula, old] = [content.formulaAt(row, col), cells.formulaAt(row, col)!];
    if (formula?.t !== "shared") return isWritten(row, col);
    const onlyPoints = !formula.v_ && !brought.has(formula.si);
    return !onlyPoints && (formula.si !== old.si || formula.ref !== old.ref || !formula.v_ !== !old.v_);
  };
  const changed = new Set<number | undefined>();
  const area = range ?? content.usedArea;
  (area && cells.slice(area))?.walkFormulas((row, col, { t, si }) => {
    if (t === "shared" && !changed.has(si) && isChanged(row, col)) changed.add(si);
  });

  const saved = new SavedFormulas(sheet, cells);
  for (const [si, shared] of changed.size ? findSharedFormulas(cells) : []) {
    const isGone = brought.has(si) ? isWritten : isChanged;
    if (!changed.has(si) || shared.members.every((place) => isGone(...place))) continue;
    saved.save(shared.members);
    unshare(cells, shared);
    if (brought.has(si)) unshare(content, brought.get(si)!);
  }
  content.walkFormulas((row, col, { t, si }) => {
    if (t === "shared" && !brought.has(si)) content.setFormula(row, col, cells.formulaAt(row, col));
  });
  return saved.rollback;
}
