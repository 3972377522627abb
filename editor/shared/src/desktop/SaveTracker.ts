import { DirtyState, type EditorWindowChannels } from "@zorvy/desktop-ipc";
import { Initable, observable, reaction } from "@zorvy/signals";
import { unwrap, VError } from "@zorvy/utils";

/** What has to be known of a document to tell whether it has changed. Moments are numbers that only grow. */
export interface TrackedDocument {
  /** When the document has changed last. Observable. */
  readonly changedAt: number;
  /** Ends the current moment and answers it: every change from now on comes later. */
  lookNow(): number;
}

/** Knows whether a document has changes that its file lacks, and keeps the main process informed of it. */
export class SaveTracker extends Initable {
  readonly document: TrackedDocument;
  readonly #api: Pick<EditorWindowChannels, "FileStateChanged">;
  @observable.ref accessor #savedAt: number;

  constructor(document: TrackedDocument, api: Pick<EditorWindowChannels, "FileStateChanged">) {
    super();
    this.document = document;
    this.#api = api;
    this.#savedAt = document.lookNow();
  }

  get isDirty(): boolean {
    return this.document.changedAt > this.#savedAt;
  }

  override init(): void {
    super.init();
    reaction(
      () => this.document.changedAt,
      () => this.report().catch(() => {}),
      // Whatever one task changes is one piece of news.
      { scheduler: queueMicrotask },
    );
  }

  /** Notes that the file has all changes up to this moment. */
  markSaved(moment: number): void {
    this.#savedAt = moment;
  }

  /** Tells the main process how the document stands. Answers the number by which a save names this state. */
  async report(): Promise<number> {
    const answer = await this.#api.FileStateChanged.ask(this.isDirty ? DirtyState.DIRTY : DirtyState.CLEAN);
    return unwrap(answer, () => new VError("Unable to confirm snapshot version"));
  }
}
