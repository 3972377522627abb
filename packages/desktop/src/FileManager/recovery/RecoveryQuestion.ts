import type { Answer, EditorWindowChannels, RecoveryChoice } from "@zorvy/desktop-ipc";
import { err, ok } from "@zorvy/utils";
import { bringForward } from "../../WindowManager/bringForward.ts";
import type { EditedDocumentOptions } from "../../WindowManager/EditedDocument.ts";
import type { State } from "../State.ts";
import type { FileRecoveryController } from "./FileRecoveryController.ts";

/** Where the question is asked, and what its answers need. */
export interface QuestionedWindow {
  options: Pick<EditedDocumentOptions, "window" | "openRecoveryCopy" | "typeIntoRecoveryCopy" | "closeRecoveryCopy">;
  state: State;
  api: Pick<EditorWindowChannels, "ShowRecoveryPrompt">;
  recovery: Pick<FileRecoveryController, "discardPending">;
}

/**
 * Lets the user choose between a file and its recovery copy. As long as that is open, the document is neither saved nor
 * printed.
 */
export class RecoveryQuestion {
  /** Whether the user's choice is being carried out. */
  isResolving = false;
  readonly #window: QuestionedWindow;

  constructor(window: QuestionedWindow) {
    this.#window = window;
  }

  /** Makes the page ask the user, if that is still to be done. Returns whether it is. */
  ask(): boolean {
    const { state, api } = this.#window;
    if (!state.pendingRecovery) return false;
    api.ShowRecoveryPrompt.ask().catch(() => {});
    return true;
  }

  /** Does what the user has chosen. */
  async resolve(choice: RecoveryChoice): Promise<Answer<undefined>> {
    const { options, state, recovery } = this.#window;
    const key = state.pendingRecovery?.key;
    if (!key || this.isResolving || state.isClosing) return err("Recovery choice is not available");
    this.isResolving = true;
    try {
      if (choice === "restore") {
        // A new window takes the keyboard long before it has a page that hears it.
        await options.window.typist.pause();
        return (await options.openRecoveryCopy(key)) ? ok() : err("Unable to open recovery copy");
      }
      if (!(await options.closeRecoveryCopy(key))) return err("cancelled");
      bringForward(options.window);
      return (await recovery.discardPending()) ? ok() : err("Unable to remove recovery copy");
    } finally {
      this.isResolving = false;
    }
  }

  /** Gives a text to the window that shows the copy. */
  async passOn(text: string): Promise<Answer<undefined>> {
    const { options, state } = this.#window;
    const key = state.pendingRecovery?.key;
    return key && (await options.typeIntoRecoveryCopy(key, text)) ? ok() : err("The recovery copy isn't open");
  }
}
