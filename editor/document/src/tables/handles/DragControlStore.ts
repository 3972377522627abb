import { action, observable, service } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";

const HIDE_DELAY_MS = 150;

/**
 * Whether the pointer is on a control for the whole table or for its selected rows or columns. Other controls are
 * hidden then.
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

  /** Hides the control after a delay, because the pointer may be moving to another one. */
  handleMouseOut(): void {
    this.#stopTimer();
    this.#stopTimer = startTimer(() => this.hideControl(), HIDE_DELAY_MS);
  }
}

export const dragControlStore = service(DragControlStore);
