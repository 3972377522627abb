import { EventEmitter } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";

/** How long a search may hold the page. */
const SLICE_MS = 35;

/** The way in which an engine compares the pattern with the text. */
export enum ComparisonDirection {
  RightToLeft = -1,
  LeftToRight = 1,
}

/** A way of finding a pattern. It reads the text, and tells what it finds, through its controller. */
export interface SearchEngine {
  setController(controller: SearchController<unknown>): void;
  setPattern(pattern: string): void;
  /** Goes on from the controller's position while `keepSearching` allows it, and calls `finish` whenever it returns. */
  search(): void;
}

/**
 * Runs an engine over a text in slices, so that keys and frames come between them. A subclass says what the text is.
 */
export abstract class SearchController<Result> extends EventEmitter<{
  complete: [results: readonly Result[]];
  partialComplete: [results: readonly Result[]];
}> {
  /** The position in the text. */
  i = 0;
  founded: Result[] = [];
  cmpDirection = ComparisonDirection.RightToLeft;
  /** How many characters behind the pattern the engine looks at. */
  rightWindow = 0;
  pattern = "";
  /** The clock is read once in so many steps. */
  readonly throttleCount = 200;

  #engine: SearchEngine | undefined;
  #useSuspending = true;
  #startTime = 0;
  #counter = 0;
  #cancelContinuation: (() => void) | undefined;

  /** The character so far behind the position; nothing beyond the end. */
  abstract charAt(offset: number): string | undefined;
  /** Records a match at the position. */
  abstract found(): void;
  /** Whether no match can begin at the position or behind it. It may move the position over text that has none. */
  abstract isAtEnd(): boolean;

  get patternLength(): number {
    return this.pattern.length;
  }

  use(engine: SearchEngine): void {
    this.#engine = engine;
    engine.setController(this);
    if (this.pattern) engine.setPattern(this.pattern);
  }

  setPattern(pattern: string): void {
    this.rewritePattern(pattern);
    this.reset();
  }

  reset(): void {
    this.stopSearching();
    this.founded = [];
    this.i = 0;
  }

  enableSuspend(): void {
    this.#useSuspending = true;
  }

  disableSuspend(): void {
    this.#useSuspending = false;
  }

  /** Goes on with another spelling of the same length. */
  protected rewritePattern(pattern: string): void {
    this.pattern = pattern;
    this.#engine?.setPattern(pattern);
  }

  startSearching(): void {
    this.stopSearching();
    this.#startTime = performance.now();
    this.#counter = 0;
    this.#engine?.search();
  }

  /** Searches all at once, for callers that need the results now. */
  searchToEnd(): void {
    this.disableSuspend();
    this.startSearching();
    this.enableSuspend();
  }

  stopSearching(): void {
    this.#cancelContinuation?.();
    this.#cancelContinuation = undefined;
  }

  jumpForward(count: number): void {
    this.i += count;
  }

  /** The engine asks before every step. */
  keepSearching(): boolean {
    if (++this.#counter % this.throttleCount || !this.shouldSuspend()) return true;
    this.suspend();
    return false;
  }

  shouldSuspend(): boolean {
    return this.#useSuspending && performance.now() - this.#startTime > SLICE_MS;
  }

  suspend(): void {
    this.#cancelContinuation = startTimer(() => this.startSearching(), 0);
    this.emit("partialComplete", this.founded);
  }

  finish(): void {
    if (!this.#cancelContinuation) this.emit("complete", this.founded);
  }
}
