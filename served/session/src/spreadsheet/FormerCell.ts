import type { EditSummary } from "@zorvy/instructions";
import { limitRangeToGrid, type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import { selectionStore, sheetsStore } from "@zorvy/spreadsheet-editor/shared";
import { followTypedCell } from "./following/followTypedCell.ts";
import { LostCells } from "./following/LostCells.ts";
import { cellsBehind } from "./following/places.ts";
import type { SharedChange } from "./SharedCommandManager.ts";

/** Where the user is. The sheet keeps its id when others move it. */
export interface Place {
  readonly sheetId: number;
  readonly cell: readonly [row: number, col: number];
  readonly selected: Range;
}

/** The cell where the user was when others took it away. Another one has come under his selection then. */
export class FormerCell {
  private constructor(
    private readonly sheetId: number,
    /** What others have done to it. */
    readonly cause: NonNullable<EditSummary["cause"]>,
    /** What was selected, if all of that is gone from the sheet. */
    private readonly lost: LostCells | undefined,
    private readonly isSomeLeft: boolean,
  ) {}

  /** Nothing if the cell is still there for him, wherever it is on its sheet now. */
  static at({ sheetId, cell, selected }: Place, change: SharedChange): FormerCell | undefined {
    const before = change.before.workbook.sheets.sheet.findIndex((other) => other.sheetId === sheetId);
    const steps = change.steps;
    const isThere = (range: Range) => !!cellsBehind([before, ...range], steps);
    const [row, col] = cell;
    const sheet = sheetsStore.indexOf(sheetId);
    if (sheet < 0) return new FormerCell(sheetId, "deleted", undefined, false);
    if (!sheetsStore.canShow(sheet)) return new FormerCell(sheetId, "hidden", undefined, false);
    if (selectionStore.isHidden) return new FormerCell(sheetId, "hidden", undefined, isThere(selected));
    const typed = followTypedCell(sheetId, cell, "", change);
    // What is selected stays on its sheet.
    if (typed?.cell[0] === sheet) return undefined;
    const cause = isThere([row, col, row, col]) ? "other" : "deleted";
    const path: RangePath = [before, ...selected];
    return new FormerCell(sheetId, cause, LostCells.by(change, [path]), isThere(selected));
  }

  /** Whether other cells that were selected with it still are. */
  get hasOthers(): boolean {
    return this.isSomeLeft && !selectionStore.isOneCellSelected;
  }

  /** Whether the user is shown another sheet than his. He can't miss that, while a row only gives way to the next. */
  get isOnOtherSheet(): boolean {
    return sheetsStore.activeSheetId !== this.sheetId;
  }

  /** Leads the user back if others have brought it back. Returns whether they have. */
  returnWith(change: SharedChange): boolean {
    if (this.isOnOtherSheet) {
      const sheet = sheetsStore.indexOf(this.sheetId);
      if (!sheetsStore.canShow(sheet)) return false;
      // What is selected there has stayed so.
      sheetsStore.setActiveSheetByIndex(sheet);
      return !this.lost;
    }
    const [path] = this.lost?.after(change) ?? [];
    if (!path) return false;
    const [row, col] = limitRangeToGrid(rangeOf(path));
    selectionStore.updateSelection(rangeOf(path), { activeCell: [row, col] });
    return true;
  }
}
