import { fromA1Text, MAX_COLUMNS, MAX_ROWS, type Span } from "@zorvy/ranges";
import { computed, service } from "@zorvy/signals";
import { clamp } from "@zorvy/utils";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { viewOf } from "./fileView.ts";

/** The rows and columns of the active sheet that stay in sight. */
export class FrozenPanesStore {
  get numFrozenRows(): number {
    return this.rows[1] - this.rows[0] + 1;
  }
  get numFrozenColumns(): number {
    return this.columns[1] - this.columns[0] + 1;
  }

  /** With an end before the start where there are none. */
  @computed.struct get rows(): Span {
    return this.#frozen("ySplit", 0, MAX_ROWS);
  }
  @computed.struct get columns(): Span {
    return this.#frozen("xSplit", 1, MAX_COLUMNS);
  }

  /** What was scrolled away when the panes were frozen can't be reached until they are released. */
  #frozen(split: "xSplit" | "ySplit", axis: 0 | 1, count: number): Span {
    const { pane, topLeftCell = "" } = viewOf(sheetsStore.worksheet);
    const frozen = pane?.state?.startsWith("frozen") ? Math.trunc(pane[split] ?? 0) : 0;
    if (frozen <= 0) return [0, -1];
    const first = Math.max(fromA1Text(topLeftCell)?.[axis] ?? 0, 0);
    // Something must be left to scroll.
    return [first, clamp(first + frozen, first + 1, count - 1) - 1];
  }
}

export const frozenPanesStore = service(FrozenPanesStore);
