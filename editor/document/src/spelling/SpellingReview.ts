import { action, observable } from "@zorvy/signals";
import type { ParagraphNode, SpellingError } from "@zorvy/zizove";
import { fileStore } from "../FileStore.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { OBJECT_CHARACTER, PlainText, plainTextsOfDocument } from "../positions/PlainText.ts";
import { paragraphOf, toCaretPosition } from "../positions/positions.ts";
import { hasForeignWords } from "./checkableWordsOf.ts";
import { SpellcheckPriority } from "./SpellChecker.ts";
import { spellcheckControllerRegistry } from "./SpellcheckControllerRegistry.ts";
import { correctSpelling, ignoreSpelling, isSpellingErrorCurrent, locateError } from "./spellingCommands.ts";
import { userDictionary } from "./UserDictionary.ts";

/** Number of paragraphs that are checked together. */
const BATCH = 30;
/** Number of characters displayed on either side of a word. */
const CONTEXT = 60;

/** Goes through the errors of the whole document once, starting at the paragraph of the caret. Call `end` to stop. */
export class SpellingReview {
  @observable.ref accessor state: "searching" | "found" | "done" | "failed" = "searching";
  /** Whether some words couldn't be checked because there is no dictionary for their language. */
  hasForeignWords = false;
  /** The current error. */
  @observable.ref accessor error: SpellingError | undefined;
  /** The text around the misspelt word. */
  context: readonly [before: string, after: string] = ["", ""];
  /** `undefined` while they are being loaded. */
  @observable.ref accessor suggestions: readonly string[] | undefined;
  /** The replacement that the user has chosen or typed. */
  @observable.ref accessor #correction: string | undefined;

  readonly #checker = spellcheckControllerRegistry.instantiate(SpellcheckPriority.HIGH);
  /** The remaining paragraphs, and the offset up to which the first one has been handled. */
  #remaining: ParagraphNode[];
  #offset = 0;

  constructor() {
    const all = [...plainTextsOfDocument(fileStore.document!)].map(({ paragraph }) => paragraph);
    const first = Math.max(0, all.indexOf(paragraphOf(toCaretPosition(editorSelection.first.from))));
    this.#remaining = [...all.slice(first), ...all.slice(0, first)];
    void this.#findNext();
  }

  get correction(): string {
    return this.#correction ?? this.suggestions?.[0] ?? this.error?.entry.word ?? "";
  }
  set correction(text: string) {
    this.#correction = text;
  }

  correct(): void {
    const { correction } = this;
    this.#resolve(({ entry }) => {
      correctSpelling(entry, correction);
      this.#offset += correction.length;
    });
  }

  ignore(): void {
    this.#resolve(({ entry }) => ignoreSpelling(entry));
  }

  addToDictionary(): void {
    this.#resolve(({ entry }) => userDictionary.add(entry.word));
  }

  end(): void {
    spellcheckControllerRegistry.release(this.#checker);
  }

  #resolve(act: (error: SpellingError) => void): void {
    if (this.state !== "found") return;
    if (isSpellingErrorCurrent(this.error!.entry)) act(this.error!);
    void this.#findNext();
  }

  async #findNext(): Promise<void> {
    this.state = "searching";
    while (this.#remaining.length) {
      const batch = this.#remaining.slice(0, BATCH);
      this.hasForeignWords ||= batch.some((paragraph) => hasForeignWords(PlainText.of(paragraph)));
      const { status, spellingErrors } = await this.#checker.scan(batch);
      if (status === "failed") this.state = status;
      if (status !== "complete") return;
      const error = spellingErrors.find(({ entry }) => {
        const { source, start } = locateError(entry);
        return source.paragraph !== this.#remaining[0] || start >= this.#offset;
      });
      if (error) return this.#show(error);
      this.#remaining.splice(0, BATCH);
      this.#offset = 0;
    }
    this.state = "done";
  }

  @action async #show(error: SpellingError): Promise<void> {
    const { source, start, end } = locateError(error.entry);
    const text = source.text.replaceAll(OBJECT_CHARACTER, " ");
    this.context = [
      start > CONTEXT ? text.slice(start - CONTEXT, start).replace(/^\S*\s/, "…") : text.slice(0, start),
      text.length > end + CONTEXT ? text.slice(end, end + CONTEXT).replace(/\s\S*$/, "…") : text.slice(end),
    ];
    this.#remaining.splice(0, this.#remaining.indexOf(source.paragraph));
    this.#offset = start;
    this.error = error;
    this.suggestions = this.#correction = undefined;
    this.state = "found";
    // The word isn't selected, because typing after the dialog was closed would replace it.
    editorSelection.setCaret(error.entry.to);
    const suggestions = await this.#checker.suggest(error.entry);
    if (this.error === error) this.suggestions = suggestions;
  }
}
