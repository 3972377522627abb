import { extractFormulaPaths, type RangeReference, RowPattern } from "@zorvy/formulas";
import {
  containsCell,
  fromA1Text,
  type Range,
  type RangePath,
  type RangeTransform,
  rangeOf,
  toA1Text,
} from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import type { FormulaNode, WorkbookDraft, WritableCells } from "@zorvy/workbook";
import type { EditInstruction } from "../instruction/EditInstruction.ts";
import { moveReferences, type SheetNames } from "./moveReferences.ts";
import { type CellPosition, findSharedFormulas, SavedFormulas, type SharedFormula, unshare } from "./sharedFormulas.ts";

/** The effect of a change on references, and on the cells that contain formulas. */
export interface CellMotion {
  readonly references: RangeTransform;
  readonly cells: RangeTransform;
  /** Whether a range that would grow to include its own formula stays unchanged. */
  readonly sparesOwn?: boolean;
  /** Whether no rows move. Formulas with the same text in relative form then change in the same way in every row. */
  readonly keepsRows?: boolean;
}

export const keepRange: RangeTransform = (path) => path;

/**
 * Adjusts the formulas of all cells for a change, before the cells themselves move. The rollback contains only formulas
 * that the reverse change doesn't restore by itself.
 */
export class FormulaMover {
  /** Whether the reverse change would restore everything that was adjusted since this was set to `true`. */
  #isReversible = true;
  /** The result for the last formula, which is reused for equal formulas in other rows. */
  #latest:
    | { readonly sheet: number; readonly old: RowPattern; readonly now: RowPattern; readonly isReversible: boolean }
    | undefined;

  constructor(
    private readonly sheets: SheetNames,
    private readonly forth: CellMotion,
    private readonly back: CellMotion = { references: keepRange, cells: keepRange },
  ) {}

  /** Only references to `changedSheets` can change. */
  moveAll(draft: WorkbookDraft, changedSheets: readonly number[]): EditInstruction[] {
    return draft.model.worksheet.flatMap((worksheet, sheet) => {
      if (!worksheet) return [];
      // Requested only when needed, so that unchanged sheets stay the same object.
      const writable = () => draft.cells(sheet)!;
      const cells = worksheet.sheetData;
      const saved = new SavedFormulas(sheet, cells);
      const mayChange = ({ v_ }: FormulaNode) => changedSheets.includes(sheet) || v_.includes("!");
      const broken: SharedFormula[] = [];
      const changes: [CellPosition, FormulaNode][] = [];
      for (const shared of findSharedFormulas(cells).values()) {
        if (!mayChange(shared.formula)) continue;
        this.#isReversible = true;
        const formula = this.#moveShared(shared, sheet);
        if (!formula || !this.#isReversible) saved.save(shared.members);
        if (!formula) broken.push(shared);
        else if (formula !== shared.formula) changes.push([shared.first, formula]);
      }
      let target: WritableCells | undefined;
      cells.walkFormulas((row, col, old) => {
        if (old.t === "shared" || !mayChange(old)) return;
        this.#isReversible = true;
        const formula = this.move(old, sheet, row, col);
        if (!this.#isReversible) saved.save([[row, col]]);
        if (formula !== old) (target ??= writable()).setFormula(row, col, formula);
      });
      for (const [place, formula] of changes) writable().setFormula(...place, formula);
      for (const shared of broken) this.#moveSingly(writable(), shared, sheet);
      return saved.rollback;
    });
  }

  /**
   * Adjusts a formula that isn't shared for the new position of its cell. Returns the same node if nothing changes, or
   * if the cell is deleted.
   */
  move(formula: FormulaNode, sheet: number, row: number, col: number): FormulaNode {
    const cell = this.forth.cells([sheet, row, col, row, col]);
    if (!cell) return formula;
    let moved = formula;
    const text = formula.validation_ === false ? formula.v_ : this.#moveText(formula.v_, sheet, row, col, cell);
    if (text !== formula.v_) moved = { ...moved, v_: text };
    if (formula.ref === undefined) return moved;
    const range = fromA1Text(formula.ref);
    const filled = range && this.#moveRange([sheet, ...range], "cells");
    if (filled && !isEqual(rangeOf(filled), range)) moved = { ...moved, ref: toA1Text(rangeOf(filled)) };
    // If an array is torn apart, its range moves with the first cell.
    if (filled && range[0] === row && range[1] === col && (filled[1] !== cell[1] || filled[2] !== cell[2])) {
      this.#isReversible = false;
      moved = { ...moved, ref: toA1Text(rangeStartingAt(range, cell[1], cell[2])) };
    }
    // The input cells of a data table.
    for (const [input, isDeleted] of [
      ["r1", "del1"],
      ["r2", "del2"],
    ] as const) {
      const old = fromA1Text(formula[input] ?? "");
      const path = old && this.#moveReference([sheet, ...old]);
      if (path === null) moved = { ...moved, [isDeleted]: true };
      else if (path && !isEqual(rangeOf(path), old)) moved = { ...moved, [input]: toA1Text(rangeOf(path)) };
    }
    return moved;
  }

  #moveText(text: string, sheet: number, row: number, col: number, cell: RangePath): string {
    const move = () => moveReferences(text, sheet, this.sheets, this.#referencesIn(cell), cell[0]);
    if (!this.forth.keepsRows) return move();
    const known = this.#latest;
    if (known?.sheet === sheet && known.old.column === col && known.old.textIn(row) === text) {
      this.#isReversible &&= known.isReversible;
      return known.now.textIn(row)!;
    }
    const wasReversible = this.#isReversible;
    this.#isReversible = true;
    const moved = move();
    const [old, now] = [RowPattern.of(text, row, col), RowPattern.of(moved, row, col)];
    this.#latest = old && now && { sheet, old, now, isReversible: this.#isReversible };
    this.#isReversible &&= wasReversible;
    return moved;
  }

  #moveSingly(cells: WritableCells, shared: SharedFormula, sheet: number): void {
    unshare(cells, shared);
    for (const place of shared.members)
      cells.setFormula(...place, this.move(cells.formulaAt(...place)!, sheet, ...place));
  }

  /** Returns the adjusted formula for the first cell, or `undefined` if the other cells can't share it any more. */
  #moveShared({ first, formula, members }: SharedFormula, sheet: number): FormulaNode | undefined {
    const placeOf = ([row, col]: CellPosition) => this.#moveRange([sheet, row, col, row, col], "cells");
    const origin = placeOf(first);
    if (!origin) return undefined;
    const moved = this.move(formula, sheet, ...first);
    const area = fromA1Text(moved.ref ?? "");
    const references = extractFormulaPaths(formula.v_).flatMap((reference) => {
      const on = this.sheets.sheetOf(reference, sheet);
      if (reference.kind !== "range" || on < 0) return [];
      return {
        on,
        markers: reference.absMap,
        old: reference.path,
        now: this.#referencesIn(origin)([on, ...reference.path]),
      };
    });
    const agrees = (member: CellPosition) => {
      const place = placeOf(member);
      if (!place) return true;
      const isMoved = place[1] !== member[0] || place[2] !== member[1];
      if (area && (isMoved || moved.ref !== formula.ref) && !containsCell(area, place[1], place[2])) return false;
      const follow = this.#referencesIn(place);
      return references.every(({ on, markers, old, now }) => {
        const own = follow(copied(on, old, markers, member[0] - first[0], member[1] - first[1]));
        if (!own || !now) return own === now;
        return isEqual(own, copied(now[0], rangeOf(now), markers, place[1] - origin[1], place[2] - origin[2]));
      });
    };
    return members.every(agrees) ? moved : undefined;
  }

  readonly #moveReference: RangeTransform = (path) => this.#moveRange(path, "references");

  /** Returns the transformation of references for a formula that moves to this cell. */
  #referencesIn(cell: RangePath): RangeTransform {
    if (!this.forth.sparesOwn) return this.#moveReference;
    const isIn = (path: RangePath) => path[0] === cell[0] && containsCell(rangeOf(path), cell[1], cell[2]);
    return (path) => {
      const moved = this.#moveReference(path);
      if (!moved || moved === path || !isIn(moved) || isIn(path)) return moved;
      this.#isReversible = false;
      return path;
    };
  }

  #moveRange(path: RangePath, kind: "references" | "cells"): RangePath | null {
    const moved = this.forth[kind](path);
    this.#isReversible &&= !!moved && isSamePath(this.back[kind](moved), path);
    return moved;
  }
}

function isSamePath(a: RangePath | null, b: RangePath): boolean {
  return a !== null && a[0] === b[0] && a[1] === b[1] && a[2] === b[2] && a[3] === b[3] && a[4] === b[4];
}

/** Returns a range of the same size that begins at a cell. */
export function rangeStartingAt([top, left, bottom, right]: Range, row: number, col: number): Range {
  return [row, col, row + bottom - top, col + right - left];
}

/** Returns a reference after its formula was copied by some rows and columns. */
function copied(
  sheet: number,
  range: Range,
  markers: RangeReference["absMap"],
  rows: number,
  columns: number,
): RangePath {
  const line = (at: 0 | 1 | 2 | 3) =>
    range[at] < 0 || markers[at] ? range[at] : range[at] + (at % 2 ? columns : rows);
  const [top, left, bottom, right] = [line(0), line(1), line(2), line(3)];
  return [sheet, Math.min(top, bottom), Math.min(left, right), Math.max(top, bottom), Math.max(left, right)];
}
