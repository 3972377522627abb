import { layerStack } from "@zorvy/design-system/core";
import { event, service } from "@zorvy/signals";

/** The edits that were started but haven't changed the document yet, such as pasting large content. */
export class PendingEdits {
  /**
   * Fires before the document is saved or closed. Fields that write their text only when they lose the focus must write
   * it now.
   */
  readonly onFinish = event();
  readonly #running = new Set<Promise<unknown>>();

  /** Whether a pending edit will change the document. While a dialog is open, the edit may still be cancelled. */
  get hasAny(): boolean {
    return this.#running.size > 0 && !layerStack.hasModal;
  }

  /** Tracks an edit until it has finished or failed. */
  add(edit: Promise<unknown>): void {
    const end = () => this.#running.delete(edit);
    this.#running.add(edit);
    edit.then(end, end);
  }

  /** Runs `act` after all pending edits, or at once if there are none. */
  runAfter(act: () => void): unknown {
    return this.hasAny ? Promise.allSettled(this.#running).then(act) : act();
  }

  /** Resolves when all pending edits have finished, including those that are started in the meantime. */
  async finish(): Promise<void> {
    this.onFinish.fire();
    while (this.hasAny) await Promise.allSettled(this.#running);
  }
}

export const pendingEdits = service(PendingEdits);
