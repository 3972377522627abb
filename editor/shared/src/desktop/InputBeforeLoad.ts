import { Initable, reaction, when } from "@zorvy/signals";
import { frameStore } from "../frame/FrameStore.ts";
import { HeldInput, typeText } from "../frame/HeldInput.ts";
import { documentFocus } from "../input/DocumentFocus.ts";
import { whenTypingPauses } from "../input/whenTypingPauses.ts";
import { fileRecoveryChoiceStore } from "../recovery/FileRecoveryChoiceStore.ts";
import { showUninsertedText } from "../recovery/showUninsertedText.ts";
import { whenComponentsAreRendered } from "../rendering/lazyComponent.ts";

/** The parts of the document host that are needed for input received before the document was loaded. */
interface AwaitedDocument {
  /** Whether `text`, or any text, that was typed earlier can be inserted at the caret or active cell. */
  canTakeTypedText(text?: string): boolean;
  reportDirty(isDirty: boolean): void;
}

/** Holds input back until there is a document to edit, and applies it then. */
export class InputBeforeLoad extends Initable {
  readonly #document: AwaitedDocument;
  readonly #held = new HeldInput();

  constructor(document: AwaitedDocument) {
    super();
    this.#document = document;
  }

  /** Whether any of the held input may change the document. */
  get hasEdits(): boolean {
    return this.#held.hasEdits;
  }

  override init(): void {
    super.init();
    this.#held.runInit();
    // Held input counts as a change, because otherwise the window would close without a confirmation.
    this.#held.runInDestroyScope(() =>
      when(
        () => this.hasEdits,
        () => this.#document.reportDirty(true),
      ),
    );
  }

  /** Called when the document is loaded. */
  async release(): Promise<void> {
    const held = this.#held;
    if (fileRecoveryChoiceStore.isPending) {
      // The document can't be edited until the user has chosen a version, so the dialog receives the typed text.
      await frameStore.show();
      await whenComponentsAreRendered();
      held.releaseFocus();
      if (held.hasEdits) fileRecoveryChoiceStore.requestChoice();
      await whenComponentsAreRendered();
    } else if (fileRecoveryChoiceStore.typed) {
      // The user must see where typing would go before the text is applied.
      if (!this.#document.canTakeTypedText()) await whenTypingPauses();
      fileRecoveryChoiceStore.typed = held.applyHeldTyping(fileRecoveryChoiceStore.typed);
    }
    await held.release(() => this.#takeTypedText());
    this.runInDestroyScope(() =>
      reaction(
        () => !fileRecoveryChoiceStore.isPending && fileRecoveryChoiceStore.typed,
        () => this.#takeTypedText(),
        { fireImmediately: true },
      ),
    );
  }

  /** Called when the document can't be loaded. */
  discard(): void {
    this.#held.destroy();
  }

  /** Types the text into the document that the user has typed before it could be edited. */
  async #takeTypedText(): Promise<void> {
    if (fileRecoveryChoiceStore.isPending || !fileRecoveryChoiceStore.typed) return;
    await whenComponentsAreRendered();
    const { typed } = fileRecoveryChoiceStore;
    fileRecoveryChoiceStore.typed = "";
    if (!this.#document.canTakeTypedText(typed)) return showUninsertedText(typed);
    documentFocus.focus();
    typeText(typed);
  }
}
