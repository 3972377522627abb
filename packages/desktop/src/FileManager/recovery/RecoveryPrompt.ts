import type { Answer, EditorWindowChannels, RecoveryChoice } from "@zorvy/desktop-ipc";
import { err, ok } from "@zorvy/utils";
import type { EditedDocumentOptions } from "../../WindowManager/EditedDocument.ts";
import type { State } from "../State.ts";
import type { FileRecoveryController } from "./FileRecoveryController.ts";

/** The window in which the user is asked, and what the choices need. */
export interface RecoveryPromptWindow {
  options: Pick<EditedDocumentOptions, "window" | "openRecoveryCopy" | "typeIntoRecoveryCopy">;
  state: State;
  api: Pick<EditorWindowChannels, "ShowRecoveryPrompt">;
  recovery: Pick<FileRecoveryController, "discardPending">;
}

/**
 * Lets the user choose between a file and its recovery copy. Until then, the document can be neither saved nor printed.
 */
export class RecoveryPrompt {
  /** Whether the user's choice is being applied. */
  isResolving = false;
  readonly #window: RecoveryPromptWindow;

  constructor(window: RecoveryPromptWindow) {
    this.#window = window;
  }

  /** Shows the prompt in the renderer if the user has yet to choose. Returns whether that is the case. */
  ask(): boolean {
    const { state, api } = this.#window;
    if (!state.pendingRecovery) return false;
    api.ShowRecoveryPrompt.ask().catch(() => {});
    return true;
  }

  /** Applies the user's choice. */
  async resolve(choice: RecoveryChoice): Promise<Answer<undefined>> {
    const { options, state, recovery } = this.#window;
    const key = state.pendingRecovery?.key;
    if (!key || this.isResolving || state.isClosing) return err("Recovery choice is not available");
    this.isResolving = true;
    try {
      if (choice === "restore") {
        // A new window gets the focus long before its renderer can receive keys.
        await options.window.typing.pause();
        return (await options.openRecoveryCopy(key)) ? ok() : err("Unable to open recovery copy");
      }
      return (await recovery.discardPending()) ? ok() : err("Unable to remove recovery copy");
    } finally {
      this.isResolving = false;
    }
  }

  /** Sends typed text to the window that shows the recovery copy. */
  async forwardText(text: string): Promise<Answer<undefined>> {
    const { options, state } = this.#window;
    const key = state.pendingRecovery?.key;
    return key && (await options.typeIntoRecoveryCopy(key, text)) ? ok() : err("The recovery copy isn't open");
  }
}
