import { fromA1Text, MAX_COLUMNS, MAX_ROWS, type Span } from "@zorvy/ranges";
import { computed, service } from "@zorvy/signals";
import { clamp } from "@zorvy/utils";
import { gridDataStore } from "./GridDataStore.ts";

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
    const [first, count] = this.#frozen("ySplit", 0);
    return [first, clamp(first + count, first, MAX_ROWS - 1) - 1];
  }

  @computed.struct get columns(): Span {
    const [first, count] = this.#frozen("xSplit", 1);
    return [first, clamp(first + count, first, MAX_COLUMNS - 1) - 1];
  }

  /** What was scrolled away when the panes were frozen can't be reached until they are released. */
  #frozen(split: "xSplit" | "ySplit", axis: 0 | 1): readonly [first: number, count: number] {
    const { pane, topLeftCell = "" } = gridDataStore.worksheet?.sheetViews.sheetView[0] ?? {};
    const count = pane?.state?.startsWith("frozen") ? Math.trunc(pane[split] ?? 0) : 0;
    return count > 0 ? [Math.max(fromA1Text(topLeftCell)?.[axis] ?? 0, 0), count] : [0, 0];
  }
}

export const frozenPanesStore = service(FrozenPanesStore);
