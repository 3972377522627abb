import { type Answer, type SaveRequest, SaveType } from "@zorvy/desktop-ipc";
import { FileOperationError } from "@zorvy/files";
import { err, ok, toError } from "@zorvy/utils";
import type { DocumentWindow } from "../DocumentWindow.ts";
import { flushPendingEdits } from "./flushPendingEdits.ts";
import { rememberFile } from "./rememberFile.ts";
import { type SaveOutcome, saveDocument } from "./saveDocument.ts";

/**
 * Saves the document of a window, one save at a time. Every save starts in the renderer, which captures the document
 * and sends it to `write`, even if the main process has requested the save.
 */
export class DocumentSaver {
  /** The save that is being written. */
  running: Promise<SaveOutcome> | undefined;
  /** The save that the user has requested. Settles when the renderer has received its result. */
  asked: Promise<Answer<undefined>> | undefined;
  #isAskedAgain = false;
  readonly #window: DocumentWindow;

  constructor(window: DocumentWindow) {
    this.#window = window;
  }

  /** Saves the changes. If the user saves again in the meantime, the changes made since then are saved afterwards. */
  async save(): Promise<void> {
    if (this.#window.recoveryPrompt.ask()) return;
    if (this.asked) this.#isAskedAgain = true;
    await (this.asked ?? this.#begin(SaveType.OVERRIDE));
  }

  /** Saves the document as a file that the user chooses. */
  async saveAs(): Promise<void> {
    if (this.#window.recoveryPrompt.ask() || this.asked) return;
    await this.#begin(SaveType.NEW_FILE);
  }

  /** Makes the renderer save its document. Settles when the save has ended. */
  async trigger(type: SaveType): Promise<Answer<undefined>> {
    try {
      return await this.#window.api.TriggerSave.ask(type);
    } catch (error) {
      return err(toError(error).message);
    }
  }

  /** Writes a captured document, and reports failures to the user. */
  async write({ saveType, snapshotVersion: version, ...captured }: SaveRequest): Promise<Answer<undefined>> {
    const { options, settings, state, document, api, dialog, metrics, recovery, recoveryPrompt } = this.#window;
    state.logger.info("Try save the file", "desktop");
    if (recoveryPrompt.ask()) return err("Choose a version before saving");
    if (this.running) {
      state.logger.warn("Save already in progress, skipping", "desktop");
      return err("Save already in progress");
    }
    if (!Number.isSafeInteger(version) || version < 0 || version > state.changeVersion) {
      return err("Invalid snapshot version");
    }
    metrics.track("save");
    this.running = saveDocument({
      state,
      document,
      dialog,
      recovery,
      guardSaveTarget: options.guardSaveTarget,
      captured,
      version,
      asNewFile: saveType === SaveType.NEW_FILE,
      onQuestion: (isOpen) => void api.SaveQuestion.ask(isOpen).catch(() => {}),
    }).catch((error): SaveOutcome => {
      state.logger.error("Unexpected error during save", "desktop", { error });
      return {
        type: "failed",
        error: new FileOperationError("WRITE_ERROR", { path: state.path, operation: "write" }, error),
      };
    });
    const outcome = await this.running.finally(() => {
      this.running = undefined;
      metrics.commit("save");
    });
    if (outcome.type === "cancelled") return err("Save cancelled");
    if (outcome.type === "failed") {
      void this.#explainFailure(outcome.error, saveType);
      return err("Unable to save the file");
    }
    const { bytesWritten } = outcome;
    state.logger.info("Document saved successfully", "desktop", { additional: { bytesWritten } });
    rememberFile(state, settings);
    return ok();
  }

  #begin(type: SaveType): Promise<Answer<undefined>> {
    const saveAll = async () => {
      this.#isAskedAgain = false;
      const isNewFile = type === SaveType.NEW_FILE;
      // If the user cancels the save dialog, the existing file may still need to be saved.
      const staysWanted = isNewFile && !this.#window.state.isBlank;
      let answer = await (isNewFile ? this.trigger(type) : this.#saveChanges());
      while (this.#isAskedAgain && (answer.ok || staysWanted)) {
        this.#isAskedAgain = false;
        answer = await this.#saveChanges();
      }
      return answer;
    };
    this.asked = saveAll().finally(() => {
      this.asked = undefined;
    });
    return this.asked;
  }

  /**
   * Saves a document that has changes or no file. The file is checked first, as the removal of a drive isn't reported.
   */
  async #saveChanges(): Promise<Answer<undefined>> {
    const { state } = this.#window;
    if (!state.isDirty && !state.isBlank) await Promise.all([flushPendingEdits(this.#window), state.checkFile()]);
    return state.isBlank || state.isDirty ? this.trigger(SaveType.OVERRIDE) : ok();
  }

  async #explainFailure(error: FileOperationError, saveType: SaveType): Promise<void> {
    const { state, dialog } = this.#window;
    state.logger.error("Failed to save document", "desktop", { error });
    const entry = error.withContext({ operation: "write" }).getErrorEntry();
    const answer = await dialog.show({ ...entry, leavesFocus: "ifWriting" });
    // The renderer refuses other saves until it has received the result of this one.
    await this.asked;
    if (answer === "SAVE_AS") await this.saveAs();
    else if (answer === "PLAIN") await this.trigger(saveType);
  }
}
