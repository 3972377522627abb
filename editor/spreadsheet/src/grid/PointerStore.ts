import type { Point } from "@zorvy/graphics";
import { action, computed, observable, service } from "@zorvy/signals";
import { gridDataStore } from "./GridDataStore.ts";
import { panesStore } from "./PanesStore.ts";

/** Where the pointer is. What lies under it changes with scrolling, too. */
export class PointerStore {
  /** On the screen, from the corner of the grid. */
  @observable.ref accessor position: Point = { x: 0, y: 0 };
  /** The last press was a finger's. */
  @observable.ref accessor isTouch = false;
  /** Whether it is over the cells or their headers. */
  @observable.ref accessor inCanvas = false;

  /** Where the pointer is on the active sheet, in pixels at zoom 1 from the corner of its headers. */
  get dataX(): number {
    return this.#data.x;
  }
  get dataY(): number {
    return this.#data.y;
  }

  /** The cell under the pointer. In a header, the row or the column is -1. */
  @computed.struct get hovered(): { row: number; column: number } | undefined {
    if (!this.inCanvas) return undefined;
    const { cs, rs } = gridDataStore;
    return { row: rs.indexAt(this.dataY), column: cs.indexAt(this.dataX) };
  }

  /** Without a position, it has left the grid. */
  @action setPosition(position: Point | undefined): void {
    this.inCanvas = !!position;
    if (position) this.position = position;
  }

  @computed.struct get #data(): Point {
    return panesStore.toSheet(this.position);
  }
}

export const pointerStore = service(PointerStore);
