import { logger } from "@zorvy/signals";
import { appSession, type QuitIntent, type QuitState } from "../appSession.ts";
import { updateFeedback } from "../UpdateManager/UpdateFeedback.ts";

/** What quitting takes, in the order of the steps. One that returns false calls it off. */
export interface QuitSteps {
  /** The updater's part before any document closes. */
  prepareUpdate(intent: QuitIntent): Promise<boolean>;
  /** Brings unsaved changes to safety, without a question. */
  copyChanges(): Promise<void>;
  closeAllWindows(): Promise<boolean>;
  /** The updater's part once all documents are closed. */
  finishUpdate(intent: QuitIntent): Promise<boolean>;
  /** Writes what is still in memory. */
  persist(): Promise<void>;
  /** Ends the application, which asks `beforeQuit` again. */
  quit(): void;
  /** An installation was called off. The user may be left without any window. */
  resume(): void;
}

/** Lets the application end only when every document is resolved and every setting is on the disk. */
export class QuitCoordinator {
  readonly #steps: QuitSteps;
  #running: Promise<void> | undefined;
  #copying: Promise<void> | undefined;

  constructor(steps: QuitSteps) {
    this.#steps = steps;
  }

  /** Begins to quit, unless that is under way. */
  request(intent: QuitIntent): boolean {
    if (appSession.isQuitting) return false;
    appSession.quit = { intent, phase: "requested" };
    this.#steps.quit();
    return true;
  }

  /** The system ends the application, whatever anybody answers. */
  endSession(): void {
    this.#copying = this.#steps.copyChanges();
    // The same signal may have ended a question that was open, which then counts as refused.
    if (this.#running) void this.#running.then(() => this.request("system"));
    else this.request("system");
  }

  /** Holds every attempt to end the application back until all is done. */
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
