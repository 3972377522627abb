import type { Answer, CapturedSnapshot, EditorWindowChannels, SaveType } from "@zorvy/desktop-ipc";
import type { AssetRecord } from "@zorvy/graphics";
import { logger, observable } from "@zorvy/signals";
import { err, sleep } from "@zorvy/utils";
import { pendingEdits } from "../actions/PendingEdits.ts";
import { showSaveChangesWarning } from "../host/sessionNotices.ts";
import type { SaveTracker } from "./SaveTracker.ts";

/** In milliseconds: how long a save waits for pending edits. Slower ones are included in the next save. */
const PENDING_EDITS_TIMEOUT_MS = 20_000;

/** The state of a document at one point in time. */
export interface CapturedDocument extends CapturedSnapshot {
  /** The `currentPoint` of the document when it was captured. Later changes aren't merged into it. */
  point: unknown;
  /** The pictures that were still loading, so that the document lacks them. */
  missing: readonly AssetRecord[];
}

/** The parts of the document host that a save needs. */
export interface SavedDocument {
  readonly api: Pick<EditorWindowChannels, "SaveFile">;
  capture(): Promise<CapturedDocument>;
  /** Called when the main process has written the file. */
  noteSaved(): Promise<unknown>;
}

/** Saves the document of the window through the main process. */
export class DocumentSave {
  /**
   * "asking" lasts while a dialog of this save is open. "failed" lasts until the next save. "capturing" is the stage
   * that blocks the renderer.
   */
  @observable.ref accessor stage: "idle" | "running" | "capturing" | "asking" | "failed" = "idle";
  readonly #document: SavedDocument;

  constructor(document: SavedDocument) {
    this.#document = document;
  }

  get isRunning(): boolean {
    return this.stage !== "idle" && this.stage !== "failed";
  }

  /** Called when a dialog about this save opens or closes. */
  setAsking(isOpen: boolean): void {
    if (this.isRunning) this.stage = isOpen ? "asking" : "running";
  }

  async run(saveType: SaveType, tracker: SaveTracker): Promise<Answer<undefined>> {
    if (this.isRunning) return err("Save already in progress");
    let outcome = this.stage;
    this.stage = "running";
    try {
      await Promise.race([pendingEdits.finish(), sleep(PENDING_EDITS_TIMEOUT_MS)]);
      // Later changes increment the version, so that the main process can tell that the save lacks them.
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
      // Failures after this point are reported to the user by the main process.
      showSaveChangesWarning();
      return err("Unable to make snapshot");
    } finally {
      this.stage = outcome;
    }
  }
}
