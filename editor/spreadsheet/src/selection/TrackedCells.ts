import type { Range, RangePath } from "@zorvy/ranges";
import { observable } from "@zorvy/signals";
import { rangeAfterChange } from "../editing/cellsAfterChange.ts";
import { remoteEdits } from "../editing/RemoteEdits.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

/**
 * The cells of the active sheet that a dialog or another operation was opened for. Their address is updated when edits
 * move them.
 */
export class TrackedCells {
  readonly #sheetId = sheetsStore.activeSheetId;
  @observable.ref accessor #range: Range | undefined;
  readonly stop: () => void;

  constructor(range: Range) {
    this.#range = range;
    this.stop = remoteEdits.changed((change) => (this.#range &&= rangeAfterChange(this.#sheetId, this.#range, change)));
  }

  /** The current address of the cells, or `undefined` if they were deleted. */
  get path(): RangePath | undefined {
    const sheet = sheetsStore.indexOf(this.#sheetId);
    return sheet < 0 || !this.#range ? undefined : [sheet, ...this.#range];
  }

  /** Returns `path` for a change of the cells. If they were deleted, shows a notice that offers the typed text. */
  require(typed = ""): RangePath | undefined {
    if (!this.path) remoteEdits.targetLost.fire(typed);
    return this.path;
  }
}
