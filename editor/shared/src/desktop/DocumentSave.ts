import type { Answer, CapturedSnapshot, EditorWindowChannels, SaveType } from "@zorvy/desktop-ipc";
import type { AssetRecord } from "@zorvy/graphics";
import { logger, observable } from "@zorvy/signals";
import { err, sleep } from "@zorvy/utils";
import { runningEdits } from "../actions/RunningEdits.ts";
import { showSaveChangesWarning } from "../host/sessionNotices.ts";
import type { SaveTracker } from "./SaveTracker.ts";

/** How long a save waits for edits. Those that take longer are in the next one. */
const SAVE_PATIENCE_MS = 20_000;

/** A document as it was at some moment. */
export interface CapturedDocument extends CapturedSnapshot {
  /** The `currentPoint` that it had. No later change has joined that one. */
  point: unknown;
  /** The pictures that it lacks, since they were still on their way. */
  missing: readonly AssetRecord[];
}

/** The page's document, for a save. */
export interface SavedDocument {
  readonly api: Pick<EditorWindowChannels, "SaveFile">;
  capture(): Promise<CapturedDocument>;
  /** The main process has written it. */
  noteSaved(): Promise<unknown>;
}

/** Hands the document of a page over to the main process, which writes it. */
export class DocumentSave {
  /**
   * "asking" is while the user chooses a file, or whether to save at all. "failed" lasts until the next save.
   * "capturing" is the part of a save that keeps the page busy.
   */
  @observable.ref accessor stage: "idle" | "running" | "capturing" | "asking" | "failed" = "idle";
  readonly #document: SavedDocument;

  constructor(document: SavedDocument) {
    this.#document = document;
  }

  get isRunning(): boolean {
    return this.stage !== "idle" && this.stage !== "failed";
  }

  /** The user has been asked something about this save, or has answered. */
  noteQuestion(isOpen: boolean): void {
    if (this.isRunning) this.stage = isOpen ? "asking" : "running";
  }

  async run(saveType: SaveType, tracker: SaveTracker): Promise<Answer<undefined>> {
    if (this.isRunning) return err("Save already in progress");
    let outcome = this.stage;
    this.stage = "running";
    try {
      await Promise.race([runningEdits.finish(), sleep(SAVE_PATIENCE_MS)]);
      // Changes that come from now on raise the number, and the main process knows that the save may lack them.
      const snapshotVersion = await tracker.report();
      this.stage = "capturing";
      const { point, missing, ...captured } = await this.#document.capture();
      this.stage = "running";
      const answer = await this.#document.api.SaveFile.ask({ ...captured, saveType, snapshotVersion });
      if (answer.ok) {
        tracker.markSaved(point, missing);
        await this.#document.noteSaved();
        outcome = "idle";
      } else if (answer.error !== "Save cancelled") outcome = "failed";
      return answer;
    } catch (error) {
      logger.error("Unable to make snapshot", "desktop", { error });
      outcome = "failed";
      // Once the main process has the document, it tells the user of a failure itself.
      showSaveChangesWarning();
      return err("Unable to make snapshot");
    } finally {
      this.stage = outcome;
    }
  }
}
