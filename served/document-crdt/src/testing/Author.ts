/*
 * Simulates one page in tests, with an editor, a `send` callback for its own events and an inbox
 * of those from others. All authors share the imported `commandManager`, so calls on behalf of one
 * author go through `run`, which enters that author's zone.
 */
import type { PackageSnapshot } from "@zorvy/core-contracts";
import { commandManager } from "@zorvy/document-editor/editing";
import { TestEditor } from "@zorvy/document-editor/testing";
import { createZone } from "@zorvy/signals";
import type { Chunk } from "@zorvy/zizove";
import { EventCommandManager } from "../EventCommandManager.ts";

/** One of several pages with the same document. */
export class Author {
  readonly #zone = createZone();
  readonly editor: TestEditor;
  /** Events of other authors that haven't arrived yet. */
  readonly inbox: string[] = [];

  constructor(source: PackageSnapshot, chunk: Chunk, send: (event: string, from: Author) => void) {
    this.editor = this.run(() => {
      const editor = new TestEditor(source, chunk);
      // Events leave as JSON text, so each receiver parses its own copy and shares no objects with
      // the sender.
      commandManager.as(EventCommandManager).onEvent((event) => send(JSON.stringify(event), this));
      return editor;
    });
  }

  run<Result>(work: () => Result): Result {
    return this.#zone.isolate(work);
  }

  receive(count: number): void {
    // Takes at most what is queued: with two events waiting, `receive(3)` delivers two and
    // `receive(Infinity)` empties the inbox.
    const events = this.inbox.splice(0, count).map((event) => JSON.parse(event));
    if (events.length) this.run(() => commandManager.as(EventCommandManager).receiveEvents(events));
  }
}
