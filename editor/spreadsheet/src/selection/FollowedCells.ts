import type { Range, RangePath } from "@zorvy/ranges";
import { observable } from "@zorvy/signals";
import { rangeAfter } from "../editing/cellsAfter.ts";
import { othersEdits } from "../editing/OthersEdits.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

/**
 * Cells of the active sheet that something is open for, such as a dialog. They are found again wherever an edit moves
 * them.
 */
export class FollowedCells {
  readonly #sheetId = sheetsStore.activeSheetId;
  @observable.ref accessor #range: Range | undefined;
  readonly stop: () => void;

  constructor(range: Range) {
    this.#range = range;
    this.stop = othersEdits.changed((change) => (this.#range &&= rangeAfter(this.#sheetId, this.#range, change)));
  }

  /** Where they are. Nothing once they were deleted. */
  get path(): RangePath | undefined {
    const sheet = sheetsStore.indexOf(this.#sheetId);
    return sheet < 0 || !this.#range ? undefined : [sheet, ...this.#range];
  }

  /**
   * The same for whoever is about to change them. Where that can't be done any more, the user is told, and offered what
   * he has typed.
   */
  require(typed = ""): RangePath | undefined {
    if (!this.path) othersEdits.lostStep.fire(typed);
    return this.path;
  }
}
