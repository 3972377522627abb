import { layerStack } from "@zorvy/design-system/core";
import { event, service } from "@zorvy/signals";

/**
 * What the user has asked for and the document doesn't have yet: a large text is pasted long after the keys were
 * pressed.
 */
export class RunningEdits {
  /**
   * The document is about to be saved or closed. A field that else gives it a text only when it is left does so now.
   */
  readonly onFinish = event();
  readonly #running = new Set<Promise<unknown>>();

  /** Whether the document is about to change. An edit that asks the user something first may never change it. */
  get areAtWork(): boolean {
    return this.#running.size > 0 && !layerStack.hasModal;
  }

  /** Takes note of an edit until it ends, however it does. */
  add(edit: Promise<unknown>): void {
    const end = () => this.#running.delete(edit);
    this.#running.add(edit);
    edit.then(end, end);
  }

  /** Does something behind the edits that were asked for before it: at once where none is running. */
  after(act: () => void): unknown {
    return this.areAtWork ? Promise.allSettled(this.#running).then(act) : act();
  }

  /** Resolves when all are done, and those that have begun meanwhile. */
  async finish(): Promise<void> {
    this.onFinish.fire();
    while (this.areAtWork) await Promise.allSettled(this.#running);
  }
}

export const runningEdits = service(RunningEdits);
