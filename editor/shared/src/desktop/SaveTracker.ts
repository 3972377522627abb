import { DirtyState, type EditorWindowChannels } from "@zorvy/desktop-ipc";
import type { AssetRecord } from "@zorvy/graphics";
import { Initable, observable, reaction } from "@zorvy/signals";
import { unwrap, VError } from "@zorvy/utils";
import { fileRecoveryChoiceStore } from "../recovery/FileRecoveryChoiceStore.ts";

/** The observable state that tells whether a document has changed. */
export interface TrackedDocument {
  /** Incremented with every change, including undo. */
  readonly changedAt: number;
  /** Identifies the current contents. Has the same value again when undo or redo restore them. */
  readonly currentPoint: unknown;
}

/** Tracks whether a document has changes that its file lacks, and reports that to the main process. */
export class SaveTracker extends Initable {
  readonly document: TrackedDocument;
  readonly #api: Pick<EditorWindowChannels, "FileStateChanged">;
  @observable.ref accessor #savedPoint: unknown;
  /** Pictures that were still loading when the file was written. */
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

  /** Whether a picture that the file lacks is still loading. */
  get awaitsPicture(): boolean {
    return this.#missing.some(({ isBusy }) => isBusy);
  }

  /** Whether a picture that is grey in the file has been loaded or removed since. */
  get #hasLatePicture(): boolean {
    return this.#missing.some(({ isTrusted, status }) => isTrusted || status === "DELETED");
  }

  /** Whether the user has typed text that the document can't receive yet. */
  get #hasWaitingText(): boolean {
    return fileRecoveryChoiceStore.typed !== "";
  }

  override init(): void {
    super.init();
    for (const news of [() => this.document.changedAt, () => this.#hasLatePicture, () => this.#hasWaitingText]) {
      reaction<unknown>(
        news,
        () => this.report().catch(() => {}),
        // Combines all changes of one task into a single report.
        { scheduler: queueMicrotask },
      );
    }
  }

  /** Stores the state that was saved, and the pictures that were missing in it. */
  markSaved(point: unknown, missing: readonly AssetRecord[]): void {
    this.#savedPoint = point;
    this.#missing = missing;
  }

  /**
   * Reports the state of the document to the main process. Returns the version number of this state, which a save
   * refers to.
   */
  async report(): Promise<number> {
    const answer = await this.#api.FileStateChanged.ask(this.isDirty ? DirtyState.DIRTY : DirtyState.CLEAN);
    return unwrap(answer, () => new VError("Unable to confirm snapshot version"));
  }
}
