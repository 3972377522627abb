import { action, observable, service } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";

const HIDE_DELAY_MS = 150;

/**
 * Whether the pointer is on a control that stands for a whole table or for its selected rows or columns. The others
 * make way.
 */
export class DragControlStore {
  @observable.ref accessor isDragControlVisible = false;
  @observable.ref accessor currentAnchorId: string | undefined;
  #stopTimer = () => {};

  @action showControl(): void {
    this.#stopTimer();
    this.isDragControlVisible = true;
  }

  @action hideControl(): void {
    this.#stopTimer();
    this.isDragControlVisible = false;
    this.currentAnchorId = undefined;
  }

  @action handleMouseOverWithId(id: string): void {
    this.currentAnchorId = id;
    this.showControl();
  }

  /** Not at once: the pointer may be on its way from one such control to another. */
  handleMouseOut(): void {
    this.#stopTimer();
    this.#stopTimer = startTimer(() => this.hideControl(), HIDE_DELAY_MS);
  }
}

export const dragControlStore = service(DragControlStore);
