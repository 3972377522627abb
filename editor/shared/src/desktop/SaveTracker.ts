import { DirtyState, type EditorWindowChannels } from "@zorvy/desktop-ipc";
import type { AssetRecord } from "@zorvy/graphics";
import { Initable, observable, reaction } from "@zorvy/signals";
import { unwrap, VError } from "@zorvy/utils";
import { fileRecoveryChoiceStore } from "../recovery/FileRecoveryChoiceStore.ts";

/** What has to be known of a document to tell whether it has changed. Both are observable. */
export interface TrackedDocument {
  /** Grows with every change, also with one that is undone. */
  readonly changedAt: number;
  /** Stands for what the document says now. It is the same again when undo or redo come back to that. */
  readonly currentPoint: unknown;
}

/** Knows whether a document has changes that its file lacks, and keeps the main process informed of it. */
export class SaveTracker extends Initable {
  readonly document: TrackedDocument;
  readonly #api: Pick<EditorWindowChannels, "FileStateChanged">;
  @observable.ref accessor #savedPoint: unknown;
  /** Pictures that weren't there yet when the file was written. */
  @observable.ref accessor #missing: readonly AssetRecord[] = [];

  constructor(document: TrackedDocument, api: Pick<EditorWindowChannels, "FileStateChanged">) {
    super();
    this.document = document;
    this.#api = api;
    this.#savedPoint = document.currentPoint;
  }

  get isDirty(): boolean {
    return this.document.currentPoint !== this.#savedPoint || this.#hasLatePicture || this.#hasWaitingText;
  }

  /** Whether a picture is on its way that the file lacks. */
  get awaitsPicture(): boolean {
    return this.#missing.some(({ isBusy }) => isBusy);
  }

  /** Whether the document has something else by now where the file has a grey picture. */
  get #hasLatePicture(): boolean {
    return this.#missing.some(({ isTrusted, status }) => isTrusted || status === "DELETED");
  }

  /** Whether the user has typed something that the document can't take yet. */
  get #hasWaitingText(): boolean {
    return fileRecoveryChoiceStore.typed !== "";
  }

  override init(): void {
    super.init();
    for (const news of [() => this.document.changedAt, () => this.#hasLatePicture, () => this.#hasWaitingText]) {
      reaction<unknown>(
        news,
        () => this.report().catch(() => {}),
        // Whatever one task changes is one piece of news.
        { scheduler: queueMicrotask },
      );
    }
  }

  /** Notes that the file has the document as it was at this point, without some pictures. */
  markSaved(point: unknown, missing: readonly AssetRecord[]): void {
    this.#savedPoint = point;
    this.#missing = missing;
  }

  /** Tells the main process how the document stands. Returns the number by which a save names this state. */
  async report(): Promise<number> {
    const answer = await this.#api.FileStateChanged.ask(this.isDirty ? DirtyState.DIRTY : DirtyState.CLEAN);
    return unwrap(answer, () => new VError("Unable to confirm snapshot version"));
  }
}
