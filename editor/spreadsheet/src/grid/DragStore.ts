import type { DragPreviews } from "@zorvy/grid";
import { action, observable, service } from "@zorvy/signals";

/** What the user is dragging on the sheet. */
export class DragStore {
  @observable.ref accessor drags: DragPreviews = {};
  /** What is said at the pointer of the place or the size that it would be now. */
  @observable.ref accessor label: string | undefined;

  /** Changes only what is given of the drags. */
  @action updateDrag(changes: DragPreviews, label?: string): void {
    this.drags = { ...this.drags, ...changes };
    this.label = label;
  }

  @action resetDrag(): void {
    this.drags = {};
    this.label = undefined;
  }
}

export const dragStore = service(DragStore);
