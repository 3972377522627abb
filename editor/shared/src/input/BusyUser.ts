import { layerStack } from "@zorvy/design-system/core";
import { action, observable, service } from "@zorvy/signals";

/**
 * Whether the user is doing something that depends on the current position in the document. In a shared document, the
 * edits of other users are delayed until it ends. So it must end by itself, like a drag. Anything that can stay open,
 * such as a menu, a form or a dialog, uses `layerStack.requireSelection` instead.
 */
export class BusyUser {
  @observable.ref accessor #count = 0;

  get isBusy(): boolean {
    return this.#count > 0 || layerStack.needsSelection;
  }

  /** Returns a function that ends the busy state. */
  @action.bound begin(): () => void {
    this.#count++;
    let isOver = false;
    return action(() => {
      if (!isOver) this.#count--;
      isOver = true;
    });
  }
}

export const busyUser = service(BusyUser);
