import type { PackageSnapshot } from "@zorvy/core-contracts";
import { commandManager } from "@zorvy/document-editor/editing";
import { revisionMode, TestEditor } from "@zorvy/document-editor/testing";
import { createZone, service } from "@zorvy/signals";
import { type Chunk, type DocumentNode, type ModelTreeNode, writeChunk } from "@zorvy/zizove";
import { createExchange } from "../document/createExchange.ts";

interface StoredEdit {
  readonly bundle: string;
  readonly author: TextUser;
}

/** A text document that several users have open, who hear of each other only when they are told to. */
export class SharedText {
  readonly #source: PackageSnapshot;
  readonly #chunk: string;
  readonly #stored: StoredEdit[] = [];

  /** What users read and edit is the body, or else a header or a footer. `change` can do what no user could. */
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

  open(): TextUser {
    const user = new TextUser(this.#source, JSON.parse(this.#chunk) as Chunk, this.#stored);
    user.editor.story = user.run(() => this.storyOf(user.editor.document));
    return user;
  }

  /** Closes a user's page, and opens another one that takes up what that has left. */
  async reopen(user: TextUser): Promise<TextUser> {
    const queue = user.run(() => JSON.parse(JSON.stringify(user.exchange.captureQueue())));
    user.close();
    const next = this.open();
    await next.receive(user.known);
    await next.run(() => next.exchange.restore(queue));
    return next;
  }

  /** The next ones who open it find it as it was at first. */
  forget(): void {
    this.#stored.length = 0;
  }

  /**
   * Brings each user's edits to the others. Who is named first is first at the server. Returns whether there were any.
   */
  async meet(...users: readonly TextUser[]): Promise<boolean> {
    const before = this.#stored.length;
    for (const user of [...users, ...users]) await user.synchronize();
    return this.#stored.length > before;
  }
}

export class TextUser {
  readonly #zone = createZone();
  readonly editor: TestEditor;
  readonly exchange: ReturnType<typeof createExchange>;
  readonly #stored: StoredEdit[];
  /** How many of the stored edits it has. */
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

  /** Edits at a selection, or where the caret is, with tracked changes or without. It is one step of undo. */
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

  /** Gets the edits of others, up to one of them. */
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
      // A merge in slices would go on among the services of another user.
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
