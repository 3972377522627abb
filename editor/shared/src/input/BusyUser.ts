import { layerStack } from "@zorvy/design-system/core";
import { action, observable, service } from "@zorvy/signals";

/**
 * Whether the user is in the middle of something that counts on his place in the document as it is. In a shared
 * document, the edits of other users wait for its end, so it has to end by itself, as a drag does. What can stay open,
 * such as a menu, a form or a question, calls `layerStack.requireSelection`.
 */
export class BusyUser {
  @observable.ref accessor #count = 0;

  get isBusy(): boolean {
    return this.#count > 0 || layerStack.needsSelection;
  }

  /** Returns the function that ends it. */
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
