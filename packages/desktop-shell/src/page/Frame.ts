import type { FrameHost } from "@zorvy/desktop-ipc";
import type { DevtoolsSession } from "../engine/DevtoolsConnection.ts";

/** A frame of a page. It stays the same when another document is loaded into it. */
export class Frame implements FrameHost {
  url = "";
  /** The bridge's isolated world in the current document. `undefined` between two documents. */
  contextId: number | undefined;
  #session: DevtoolsSession | undefined;

  attach(session: DevtoolsSession): void {
    this.#session = session;
  }

  detach(): void {
    this.#session = undefined;
    this.contextId = undefined;
  }

  isDetached(): boolean {
    return !this.#session;
  }

  async evaluate(script: string): Promise<unknown> {
    if (!this.#session || this.contextId === undefined) throw new Error("The frame shows no document");
    const { result, exceptionDetails } = await this.#session.ask("Runtime.evaluate", {
      expression: script,
      contextId: this.contextId,
      awaitPromise: true,
      returnByValue: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }
}
