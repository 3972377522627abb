import { foldText } from "@zorvy/i18n";
import type { ParagraphNode } from "@zorvy/zizove";
import { fileStore } from "../FileStore.ts";
import { type PlainText, plainTextsIn, plainTextsOfDocument } from "../positions/PlainText.ts";
import { QuickSearchEngine } from "./QuickSearchEngine.ts";
import { SearchController } from "./SearchController.ts";
import { SearchResult } from "./SearchResult.ts";

interface Searched {
  readonly source: PlainText;
  readonly holder?: ParagraphNode;
}

/**
 * Searches the open document paragraph by paragraph. After an edit, call `reset` and search again: results of unchanged
 * paragraphs are reused until the next `setPattern`.
 */
export class DocumentSearchController extends SearchController<SearchResult> {
  /** Takes effect with the next `setPattern`. */
  ignoreCase = true;

  /** The search text as the user entered it. */
  #sought = "";
  #known = new WeakMap<PlainText, readonly SearchResult[]>();
  #paragraphs: Iterator<Searched, undefined> | undefined;
  /**
   * The paragraph that contains the position: its text as it is compared, and where that text and its results begin.
   */
  #current: Searched | undefined;
  #text = "";
  #start = 0;
  #firstResult = 0;

  constructor(private readonly findParagraphs: () => Iterator<Searched, undefined> = searchedParagraphs) {
    super();
  }

  override setPattern(pattern: string): void {
    this.#known = new WeakMap();
    this.#sought = pattern;
    super.setPattern(foldText(pattern, this.ignoreCase));
  }

  override reset(): void {
    super.reset();
    this.#paragraphs = this.#current = undefined;
    this.#text = "";
    this.#start = 0;
  }

  /** Returns the matches in one paragraph, even if the search hasn't reached it yet. */
  resultsIn(source: PlainText): readonly SearchResult[] {
    const known = this.#known.get(source);
    if (known) return known;
    const alone = new DocumentSearchController(() => [{ source }].values());
    alone.ignoreCase = this.ignoreCase;
    alone.use(new QuickSearchEngine());
    return alone.findAll(this.#sought);
  }

  /** Searches the whole document synchronously. */
  findAll(pattern: string): readonly SearchResult[] {
    this.setPattern(pattern);
    this.searchToEnd();
    return this.founded;
  }

  charAt(offset: number): string | undefined {
    return this.#text[this.i - this.#start + offset];
  }

  found(): void {
    const { source, holder } = this.#current!;
    const start = this.i - this.#start;
    this.founded.push(new SearchResult(source, start, start + this.patternLength, holder));
  }

  isAtEnd(): boolean {
    if (this.i + this.patternLength <= this.#start + this.#text.length) return false;
    if (this.#current) this.#known.set(this.#current.source, this.founded.slice(this.#firstResult));
    this.#paragraphs ??= this.findParagraphs();
    for (let next = this.#paragraphs.next().value; next; next = this.#paragraphs.next().value) {
      const known = this.#known.get(next.source);
      // A note is unchanged when its reference moves to another paragraph, but its results then have the wrong
      // `holder`.
      if (known && (!known.length || known[0]!.holder === next.holder)) {
        for (const result of known) this.founded.push(result);
        continue;
      }
      this.#current = next;
      const { text, language } = next.source;
      this.#text = foldText(text, this.ignoreCase, language);
      const pattern = foldText(this.#sought, this.ignoreCase, language);
      if (pattern !== this.pattern) this.rewritePattern(pattern);
      this.#start = this.i;
      this.#firstResult = this.founded.length;
      // Returning `false` makes the engine take a step even for a text that is too short, so that the time limit is
      // checked regularly.
      return false;
    }
    this.#current = undefined;
    return true;
  }
}

/** Yields notes and text boxes after the paragraph that they belong to. */
function* searchedParagraphs(): Generator<Searched, undefined> {
  for (const source of plainTextsOfDocument(fileStore.document!)) {
    yield { source };
    if (source.notesAndTextBoxes.length) yield* asidesOf(source, source.paragraph);
  }
}

function* asidesOf(
  { notesAndTextBoxes: asides }: PlainText,
  holder: ParagraphNode,
  seen = new Set<unknown>(),
): Generator<Searched> {
  for (const aside of asides) {
    // In a damaged file, a note can contain a reference to itself.
    if (seen.has(aside)) continue;
    seen.add(aside);
    for (const source of plainTextsIn(aside)) {
      yield { source, holder };
      yield* asidesOf(source, holder, seen);
    }
  }
}
