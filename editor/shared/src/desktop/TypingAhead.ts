import { Initable, reaction, when } from "@zorvy/signals";
import { frameStore } from "../frame/FrameStore.ts";
import { HeldInput, typeText } from "../frame/HeldInput.ts";
import { documentFocus } from "../input/DocumentFocus.ts";
import { whenTypingPauses } from "../input/whenTypingPauses.ts";
import { fileRecoveryChoiceStore } from "../recovery/FileRecoveryChoiceStore.ts";
import { offerTypedText } from "../recovery/offerTypedText.ts";
import { whenComponentsAreShown } from "../rendering/lazyComponent.ts";

/** The page's document, for what was typed before it came. */
interface AwaitedDocument {
  /** Whether a text can be typed where the user is without replacing anything, or else any text. */
  hasRoomFor(text?: string): boolean;
  reportDirty(isDirty: boolean): void;
}

/** Keeps what the user does before there is a document to edit, and does it there. */
export class TypingAhead extends Initable {
  readonly #document: AwaitedDocument;
  readonly #held = new HeldInput();

  constructor(document: AwaitedDocument) {
    super();
    this.#document = document;
  }

  /** Whether anything of that may have changed the document. */
  get hasEdits(): boolean {
    return this.#held.hasEdits;
  }

  override init(): void {
    super.init();
    this.#held.runInit();
    // What is held counts as a change, or the window would close over it without a question.
    this.#held.runInDestroyScope(() =>
      when(
        () => this.hasEdits,
        () => this.#document.reportDirty(true),
      ),
    );
  }

  /** The document is there. */
  async release(): Promise<void> {
    const held = this.#held;
    if (fileRecoveryChoiceStore.isPending) {
      // The question takes what was typed for a document that can't be edited yet.
      await frameStore.show();
      await whenComponentsAreShown();
      held.giveUpFocus();
      if (held.hasEdits) fileRecoveryChoiceStore.requestChoice();
      await whenComponentsAreShown();
    } else if (fileRecoveryChoiceStore.typed) {
      // Who types on hasn't seen yet what that would replace.
      if (!this.#document.hasRoomFor()) await whenTypingPauses();
      fileRecoveryChoiceStore.typed = held.goOnWith(fileRecoveryChoiceStore.typed);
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

  /** There will be no document. */
  giveUp(): void {
    this.#held.destroy();
  }

  /** Gives the document what the user has typed before there was one to edit. */
  async #takeTypedText(): Promise<void> {
    if (fileRecoveryChoiceStore.isPending || !fileRecoveryChoiceStore.typed) return;
    await whenComponentsAreShown();
    const { typed } = fileRecoveryChoiceStore;
    fileRecoveryChoiceStore.typed = "";
    if (!this.#document.hasRoomFor(typed)) return offerTypedText(typed);
    documentFocus.focus();
    typeText(typed);
  }
}
