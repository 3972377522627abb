import { fromA1Text, MAX_COLUMNS, MAX_ROWS, type Span } from "@zorvy/ranges";
import { computed, service } from "@zorvy/signals";
import { clamp } from "@zorvy/utils";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { savedViewOf } from "./fileView.ts";

/** The frozen rows and columns of the active sheet. */
export class FrozenPanesStore {
  get numFrozenRows(): number {
    return this.rows[1] - this.rows[0] + 1;
  }
  get numFrozenColumns(): number {
    return this.columns[1] - this.columns[0] + 1;
  }

  /** If there are none, the end is before the start. */
  @computed.struct get rows(): Span {
    return this.#frozen("ySplit", 0, MAX_ROWS);
  }
  @computed.struct get columns(): Span {
    return this.#frozen("xSplit", 1, MAX_COLUMNS);
  }

  /** Rows and columns before the frozen ones can't be reached until the panes are unfrozen. */
  #frozen(split: "xSplit" | "ySplit", axis: 0 | 1, count: number): Span {
    const { pane, topLeftCell = "" } = savedViewOf(sheetsStore.worksheet);
    const frozen = pane?.state?.startsWith("frozen") ? Math.trunc(pane[split] ?? 0) : 0;
    if (frozen <= 0) return [0, -1];
    const first = Math.max(fromA1Text(topLeftCell)?.[axis] ?? 0, 0);
    // At least one row or column must remain scrollable.
    return [first, clamp(first + frozen, first + 1, count - 1) - 1];
  }
}

export const frozenPanesStore = service(FrozenPanesStore);
