import { action, observable, service } from "@zorvy/signals";

/**
 * Whether the user is in the middle of something that counts on cells and sheets as they are, such as a drag or a question about
 * some rows. Edits of others wait for its end.
 */
export class BusyUser {
  @observable.ref accessor #count = 0;

  get isBusy(): boolean {
    return this.#count > 0;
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
