import type { PackageSnapshot } from "@zorvy/core-contracts";
import { commandManager } from "@zorvy/document-editor/editing";
import { revisionMode, TestEditor } from "@zorvy/document-editor/testing";
import { createZone, service } from "@zorvy/signals";
import { type Chunk, type DocumentNode, type ModelTreeNode, writeChunk } from "@zorvy/zizove";
import { createExchange } from "../document/createExchange.ts";

interface StoredEdit {
  readonly bundle: string;
  readonly author: SharedTextUser;
}

/** A text document that several users have open. Their edits are exchanged only on demand. */
export class SharedText {
  readonly #source: PackageSnapshot;
  readonly #chunk: string;
  readonly #stored: StoredEdit[] = [];

  /**
   * `storyOf` selects what the users read and edit: the body by default, or a header or footer. `change` can prepare
   * the document in ways that users can't.
   */
  constructor(
    source: PackageSnapshot,
    private readonly storyOf: (document: DocumentNode) => ModelTreeNode = (document) => document,
    change: (document: DocumentNode) => void = () => {},
  ) {
    this.#source = source;
    const { document } = new TestEditor(source);
    change(document);
    this.#chunk = JSON.stringify(writeChunk(document, { isShared: true }));
  }

  open(): SharedTextUser {
    const user = new SharedTextUser(this.#source, JSON.parse(this.#chunk) as Chunk, this.#stored);
    user.editor.story = user.run(() => this.storyOf(user.editor.document));
    return user;
  }

  /** Closes a user's web page, and opens another one that restores its unsent edits. */
  async reopen(user: SharedTextUser): Promise<SharedTextUser> {
    const queue = user.run(() => JSON.parse(JSON.stringify(user.exchange.captureQueue())));
    user.close();
    const next = this.open();
    await next.receive(user.known);
    await next.run(() => next.exchange.restore(queue));
    return next;
  }

  /** Deletes the stored edits, so that users who open the document later get its original version. */
  forget(): void {
    this.#stored.length = 0;
  }

  /** Exchanges the edits of these users, in this order. Returns whether there were any. */
  async exchangeEdits(...users: readonly SharedTextUser[]): Promise<boolean> {
    const before = this.#stored.length;
    for (const user of [...users, ...users]) await user.synchronize();
    return this.#stored.length > before;
  }
}

export class SharedTextUser {
  readonly #zone = createZone();
  readonly editor: TestEditor;
  readonly exchange: ReturnType<typeof createExchange>;
  readonly #stored: StoredEdit[];
  /** The number of stored edits that the user has received. */
  known = 0;

  constructor(source: PackageSnapshot, chunk: Chunk, stored: StoredEdit[]) {
    this.#stored = stored;
    this.editor = this.run(() => new TestEditor(source, chunk));
    this.exchange = this.run(() => createExchange(() => {}));
  }

  run<Result>(work: () => Result): Result {
    return this.#zone.isolate(work);
  }

  get text(): string {
    return this.run(() => this.editor.plainText);
  }

  get state(): string {
    return this.run(() => JSON.stringify(this.editor.state));
  }

  /**
   * Runs an edit as one undo step. `selection` is set before, unless it is empty. `isTracked` tracks the edit as a
   * revision.
   */
  edit(selection: string, edit: () => unknown, isTracked = true): void {
    this.run(() => {
      service.instantiate(revisionMode);
      this.editor.document.settings.trackRevisions = isTracked;
      if (selection) this.editor.select(selection);
      edit();
      commandManager.finishGrouping();
    });
  }

  undoAll(): void {
    this.run(() => {
      while (commandManager.canUndo) commandManager.undo();
    });
  }

  /** Receives the edits of other users, up to the index `end`. */
  async receive(end = this.#stored.length): Promise<void> {
    const edits = this.#stored.slice(this.known, end).map(({ bundle }, index) => ({
      bundle: JSON.parse(bundle) as unknown[],
      sessionId: "",
      bundleId: this.known + index + 1,
      userId: 1,
      timeline: 1,
    }));
    await this.run(() => {
      const received = edits.length ? this.exchange.receiveBundles(edits, () => {}) : undefined;
      // Completes the merge immediately: after a pause it would continue with the services of another user.
      this.exchange.captureQueue();
      return received;
    });
    this.known = end;
  }

  async synchronize(): Promise<void> {
    await this.receive();
    for (;;) {
      const next = this.run(() => this.exchange.takeTransmission());
      if (!next) break;
      this.#stored.push({ bundle: JSON.stringify(next.bundle), author: this });
      this.run(() => this.exchange.confirm(next.transmissionId, next.bundle));
    }
    this.known = this.#stored.length;
  }

  close(): void {
    this.run(() => this.exchange.destroy());
    this.#zone.destroy();
  }
}
