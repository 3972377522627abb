import { EventEmitter } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";

/** How long a slice of a search may block the renderer. */
const SLICE_MS = 35;

/** The order in which an engine compares the characters of the pattern with the text. */
export enum ComparisonDirection {
  RightToLeft = -1,
  LeftToRight = 1,
}

/** A search algorithm. It reads the text and reports matches through its controller. */
export interface SearchEngine {
  setController(controller: SearchController<unknown>): void;
  setPattern(pattern: string): void;
  /**
   * Continues from the controller's position while `keepSearching` returns `true`, and always calls `finish` before it
   * returns.
   */
  search(): void;
}

/**
 * Runs an engine in slices, so that the renderer can process input and frames between them. Subclasses provide the
 * text.
 */
export abstract class SearchController<Result> extends EventEmitter<{
  complete: [results: readonly Result[]];
  partialComplete: [results: readonly Result[]];
}> {
  /** The position in the text. */
  i = 0;
  founded: Result[] = [];
  cmpDirection = ComparisonDirection.RightToLeft;
  /** The number of characters after the pattern that the engine reads. */
  rightWindow = 0;
  pattern = "";
  /** The number of steps between two checks of the time limit. */
  readonly throttleCount = 200;

  #engine: SearchEngine | undefined;
  #useSuspending = true;
  #startTime = 0;
  #counter = 0;
  #cancelContinuation: (() => void) | undefined;

  /** Returns the character at an offset from the position, or `undefined` after the end of the text. */
  abstract charAt(offset: number): string | undefined;
  /** Records a match at the position. */
  abstract found(): void;
  /** Whether no match can begin at the position or after it. May move the position past text without matches. */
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

  /** Continues with a different spelling of the pattern that has the same length. */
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

  /** Searches the whole text synchronously. */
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

  /** Called by the engine before each step. */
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
