import type { Drags } from "@zorvy/grid";
import { action, observable, service } from "@zorvy/signals";

/** What the user is dragging on the sheet. */
export class DragStore {
  @observable.ref accessor drags: Drags = {};

  /** Changes only what is given. */
  @action updateDrag(changes: Drags): void {
    this.drags = { ...this.drags, ...changes };
  }

  @action resetDrag(): void {
    this.drags = {};
  }
}

export const dragStore = service(DragStore);
