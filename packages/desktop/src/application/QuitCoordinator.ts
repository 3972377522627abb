import { logger } from "@zorvy/signals";
import { appSession, type QuitIntent, type QuitState } from "../appSession.ts";
import { updateFeedback } from "../UpdateManager/UpdateFeedback.ts";

/** The steps of quitting, in their order. A step that returns `false` cancels quitting. */
export interface QuitSteps {
  /** The updater's step before any document closes. */
  prepareUpdate(intent: QuitIntent): Promise<boolean>;
  /** Writes recovery copies of unsaved changes, without asking the user. */
  writeRecoveryCopies(): Promise<void>;
  closeAllWindows(): Promise<boolean>;
  /** The updater's step after all documents are closed. */
  finishUpdate(intent: QuitIntent): Promise<boolean>;
  /** Writes all pending settings. */
  persist(): Promise<void>;
  /** Ends the application, which calls `beforeQuit` again. */
  quit(): void;
  /** Called after an installation was cancelled. There may be no window left. */
  resume(): void;
}

/** Lets the application end only after every document is resolved and all settings are written. */
export class QuitCoordinator {
  readonly #steps: QuitSteps;
  #running: Promise<void> | undefined;
  #copying: Promise<void> | undefined;

  constructor(steps: QuitSteps) {
    this.#steps = steps;
  }

  /** Starts quitting. Returns `false` if that has already started. */
  request(intent: QuitIntent): boolean {
    if (appSession.isQuitting) return false;
    appSession.quit = { intent, phase: "requested" };
    this.#steps.quit();
    return true;
  }

  /** The system ends the session, whatever the user chooses. */
  endSession(): void {
    this.#copying = this.#steps.writeRecoveryCopies();
    // The same signal may have closed an open dialog, which then counts as refused, so the user is asked again.
    if (this.#running) void this.#running.then(() => this.request("system"));
    else this.request("system");
  }

  /** Delays every attempt to end the application until all steps are done. */
  beforeQuit(event: { prevent(): void }): void {
    if (appSession.quit.phase === "ready-to-quit") return;
    event.prevent();
    this.#running ??= this.#run(appSession.quit.intent ?? "normal").finally(() => {
      this.#running = undefined;
    });
  }

  async #run(intent: QuitIntent): Promise<void> {
    const enter = (phase: QuitState["phase"]) => {
      appSession.quit = { intent, phase };
    };
    if (!(await this.#resolveDocuments(intent, enter))) {
      appSession.quit = { intent: undefined, phase: "idle" };
      if (intent === "update") this.#steps.resume();
      return;
    }
    enter("persisting");
    try {
      await this.#steps.persist();
    } catch (error) {
      logger.warn("Failed to persist settings before quitting", "desktop", { error });
    }
    enter("ready-to-quit");
    this.#steps.quit();
  }

  async #resolveDocuments(intent: QuitIntent, enter: (phase: QuitState["phase"]) => void): Promise<boolean> {
    const isUpdate = intent === "update";
    try {
      enter(isUpdate ? "authorizing-update" : "requested");
      if (!(await this.#steps.prepareUpdate(intent))) return false;
      enter("resolving-documents");
      await this.#copying;
      if (!(await this.#steps.closeAllWindows())) return false;
      enter(isUpdate ? "preparing-handoff" : "cancelling-update-check");
      return await this.#steps.finishUpdate(intent);
    } catch (error) {
      logger.error("Failed to prepare application exit", "desktop", { error });
      if (isUpdate) updateFeedback.show({ kind: "failed" });
      return false;
    }
  }
}
