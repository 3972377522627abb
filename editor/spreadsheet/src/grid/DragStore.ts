import type { DragPreviews } from "@zorvy/grid";
import { action, observable, service } from "@zorvy/signals";

/** The previews of the current drag on the sheet. */
export class DragStore {
  @observable.ref accessor drags: DragPreviews = {};
  /** The text at the pointer with the new position or size. */
  @observable.ref accessor label: string | undefined;

  /** Updates the given previews, and keeps the others. */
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
