import { boxesToShapes, type OverlayShape, overlayLayers } from "@zorvy/core";
import {
  dictionaryFormOf,
  isSpellingErrorCurrent,
  locateError,
  plainTextsOfDocument,
  type SpellcheckLanguage,
  spellcheckControllerRegistry,
  spellingLanguageOf,
} from "@zorvy/document-editor/diagnostics";
import { fileStore } from "@zorvy/document-editor/view";
import { findPagePositions, type PageLayout, rangeBoxes } from "@zorvy/mapper";
import { action, Initable, observable } from "@zorvy/signals";
import { Range, type SpellingErrorEntry } from "@zorvy/zizove";

/** The number of paragraphs that are checked at once. */
const BATCH = 30;
/** Distinguishes these underlines from those of the user's spelling checker. */
const MARK = { color: "#FFFF00", kind: "single" } as const;

export interface SpellcheckedWord {
  /** The number of the paragraph, and of the word's first character in it. */
  readonly position: string;
  readonly word: string;
  readonly entry: SpellingErrorEntry;
  readonly language: SpellcheckLanguage;
}

/** Lists the misspelt words of the document, and loads suggestions for them. */
export class SpellcheckingStore extends Initable {
  @observable.ref accessor words: readonly SpellcheckedWord[] = [];
  /** The number of paragraphs that were checked, and of all paragraphs. */
  @observable.ref accessor checked = 0;
  @observable.ref accessor total = 0;
  @observable.ref accessor isRunning = false;
  /** The suggestions that were loaded, by word. */
  readonly suggestions = observable.map<string, readonly string[]>([], { deep: false });
  readonly #checker = spellcheckControllerRegistry.instantiate();
  /** Increases with each check. Results of earlier checks are ignored. */
  #checks = 0;

  override init(): void {
    super.init();
    this.onDestroy(() => this.stop());
    this.onDestroy(
      overlayLayers.add({ name: "devtools-spelling", zIndex: 42, shapesOn: (page) => this.#marksOn(page) }),
    );
    this.onDestroy(() => spellcheckControllerRegistry.release(this.#checker));
  }

  suggestionsStatusOf(word: string): "loading" | "stopped" | "done" {
    if (this.suggestions.has(word)) return "done";
    return this.isRunning ? "loading" : "stopped";
  }

  async check(): Promise<void> {
    const check = ++this.#checks;
    const isCurrent = () => check === this.#checks;
    this.#begin();
    await this.#findWords(isCurrent);
    for (const { word, entry } of this.words) {
      if (!isCurrent()) return;
      if (this.suggestions.has(word)) continue;
      const suggestions = await this.#checker.suggest(entry);
      if (isCurrent()) this.suggestions.set(word, suggestions);
    }
    if (isCurrent()) this.stop();
  }

  stop(): void {
    this.#checks++;
    this.#checker.stop();
    this.isRunning = false;
  }

  @action #begin(): void {
    this.words = [];
    this.checked = 0;
    this.isRunning = true;
  }

  async #findWords(isCurrent: () => boolean): Promise<void> {
    const paragraphs = Array.from(plainTextsOfDocument(fileStore.document!), ({ paragraph }) => paragraph);
    const numbers = new Map(paragraphs.map((paragraph, index) => [paragraph, index + 1]));
    this.total = paragraphs.length;
    while (this.checked < this.total) {
      const { status, spellingErrors } = await this.#checker.scan(paragraphs.slice(this.checked, this.checked + BATCH));
      if (!isCurrent()) return;
      // The checker has shown the reason to the user.
      if (status !== "complete") return this.stop();
      const words = spellingErrors.map(({ entry }) => {
        const { source, start } = locateError(entry);
        const position = `${numbers.get(source.paragraph)}:${start + 1}`;
        return { position, word: entry.word, entry, language: spellingLanguageOf(dictionaryFormOf(entry.word)) };
      });
      this.#add(words);
    }
  }

  #marksOn(page: PageLayout): OverlayShape[] {
    const pieces = [...findPagePositions(page).lines.values()].flat().flatMap(({ line }) => line.pieces);
    const nodes = new Set<unknown>(pieces.map(({ node }) => node));
    return this.words.flatMap(({ entry }) => {
      if (!nodes.has(entry.from.node) || !isSpellingErrorCurrent(entry)) return [];
      return boxesToShapes(rangeBoxes(page, new Range(entry.from, entry.to), "text"), MARK.kind, MARK.color);
    });
  }

  @action #add(words: readonly SpellcheckedWord[]): void {
    if (words.length) this.words = [...this.words, ...words];
    this.checked = Math.min(this.total, this.checked + BATCH);
  }
}
