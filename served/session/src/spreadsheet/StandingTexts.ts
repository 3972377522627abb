import { cellsOf, type EditInstruction, movesCells, SheetOp } from "@zorvy/instructions";
import { limitRangeToGrid, rangeOf } from "@zorvy/ranges";
import { cellContentAt, isReplacedBy, type UnconfirmedEdit } from "@zorvy/shared-workbook";
import { rearranges } from "@zorvy/spreadsheet-editor/shared";
import { CellStore, type SpreadsheetModel } from "@zorvy/workbook";
import { cellAfter, takenBackBy } from "./ReplacedTexts.ts";
import { saidIn, writtenText } from "./writtenText.ts";

type Steps = readonly EditInstruction[];

/**
 * Knows what of a user's edits still stands in the workbook to which they have led. All else he has replaced or taken back himself, and
 * wouldn't miss it.
 */
export class StandingTexts {
  /** How many cells hold what each edit has typed into them. */
  #cells: ReadonlyMap<UnconfirmedEdit, Map<string | number, number>> | undefined;
  #said: string | undefined;

  constructor(
    private readonly edits: readonly UnconfirmedEdit[],
    private readonly model: SpreadsheetModel,
  ) {}

  /** Some steps of an edit without the texts that are gone. */
  within(edit: UnconfirmedEdit, steps: Steps): Steps {
    const stringAt = this.#stringsOf(edit);
    return steps.flatMap((step) => {
      if (step.t !== SheetOp.UpdateCells) return this.#isSaid(edit, step) ? step : [];
      const [cells, rows] = [cellsOf(step.rows), new CellStore()];
      cells.walk(limitRangeToGrid(rangeOf(step.path)), (row, col) => {
        if (this.take(edit, cellContentAt(cells, row, col, stringAt))) rows.copyCell(row, col, cells);
      });
      return { ...step, rows };
    });
  }

  /** Whether one more cell holds this content of an edit. */
  take(edit: UnconfirmedEdit, content: string | number | undefined): boolean {
    this.#cells ??= this.#findCells();
    const contents = this.#cells.get(edit)!;
    const count = (content !== undefined && contents.get(content)) || 0;
    if (count) contents.set(content!, count - 1);
    return count > 0;
  }

  #isSaid(edit: UnconfirmedEdit, step: EditInstruction): boolean {
    const text = writtenText([step], this.model);
    if (!text) return !this.#isReplaced(edit, step);
    const said = (this.#said ??= saidIn(this.model));
    return text.split("\n").every((line) => said.includes(line));
  }

  /** Whether the user himself has said something else of the same thing since, or removed it. */
  #isReplaced(edit: UnconfirmedEdit, step: EditInstruction): boolean {
    const later = this.edits.slice(this.edits.indexOf(edit) + 1);
    const undone = takenBackBy(later.map(({ bundle }) => ({ mark: bundle[0]?.mark })));
    const standing = later.filter(({ bundle, isUndo }) => !isUndo && !undone.has(bundle[0]?.mark?.id ?? ""));
    return standing.some(({ bundle }) => bundle.some((other) => isReplacedBy(step, other)));
  }

  /** What several edits have typed into one cell is that of the first. */
  #findCells(): ReadonlyMap<UnconfirmedEdit, Map<string | number, number>> {
    const { edits, model } = this;
    const moving = edits.map(({ bundle }) => bundle.filter(isMoving));
    const found = new Set<string>();
    const contentsOf = (edit: UnconfirmedEdit, at: number) => {
      const contents = new Map<string | number, number>();
      const stringAt = this.#stringsOf(edit);
      const later = moving.slice(at + 1).flat();
      for (const [index, step] of edit.bundle.entries()) {
        if (edit.isUndo || step.t !== SheetOp.UpdateCells || step.sideEffect || rearranges(step)) continue;
        const behind = [...edit.bundle.slice(index + 1).filter(isMoving), ...later];
        const cells = cellsOf(step.rows);
        cells.walk(limitRangeToGrid(rangeOf(step.path)), (row, col) => {
          const content = cellContentAt(cells, row, col, stringAt);
          const place = content === undefined ? undefined : cellAfter([step.path[0], row, col], behind);
          if (!place || found.has(`${place}`)) return;
          const [sheet, ...cell] = place;
          const present = cellContentAt(model.worksheet[sheet]!.sheetData, ...cell, (key) => model.sst.si.at(key));
          if (present !== content) return;
          found.add(`${place}`);
          contents.set(content!, (contents.get(content!) ?? 0) + 1);
        });
      }
      return contents;
    };
    return new Map(edits.map((edit, at) => [edit, contentsOf(edit, at)]));
  }

  /** The texts that cells of an edit name by the numbers that they got with it. */
  #stringsOf({ bundle }: UnconfirmedEdit): (key: number) => unknown {
    const added = new Map<number, unknown>();
    for (const step of bundle)
      if (step.t === SheetOp.InsertElement && step.path[0] === "sst") added.set(Number(step.path.at(-1)), step.content);
    return (key) => added.get(key) ?? this.model.sst.si.at(key);
  }
}

function isMoving(step: EditInstruction): boolean {
  return movesCells(step) || rearranges(step);
}
