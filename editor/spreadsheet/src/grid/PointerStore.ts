import type { Point } from "@zorvy/graphics";
import { action, computed, observable, service } from "@zorvy/signals";
import { gridDataStore } from "./GridDataStore.ts";
import { panesStore } from "./PanesStore.ts";

/** The position of the pointer. The cell under it also changes when the sheet scrolls. */
export class PointerStore {
  /** In screen coordinates relative to the grid. */
  @observable.ref accessor position: Point = { x: 0, y: 0 };
  /** Whether the last press was a touch. */
  @observable.ref accessor isTouch = false;
  /** Whether the pointer is over the cells or their headers. */
  @observable.ref accessor inCanvas = false;

  /** The position on the active sheet, in pixels at zoom 1 relative to the corner of its headers. */
  get dataX(): number {
    return this.#data.x;
  }
  get dataY(): number {
    return this.#data.y;
  }

  /** The cell under the pointer. The row is -1 in the column headers, and the column is -1 in the row headers. */
  @computed.struct get hovered(): { row: number; column: number } | undefined {
    if (!this.inCanvas) return undefined;
    const { cs, rs } = gridDataStore;
    return { row: rs.indexAt(this.dataY), column: cs.indexAt(this.dataX) };
  }

  /** `undefined` if the pointer has left the grid. */
  @action setPosition(position: Point | undefined): void {
    this.inCanvas = !!position;
    if (position) this.position = position;
  }

  @computed.struct get #data(): Point {
    return panesStore.toSheet(this.position);
  }
}

export const pointerStore = service(PointerStore);
