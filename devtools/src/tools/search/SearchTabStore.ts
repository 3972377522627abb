import { DocumentSearchController, QuickSearchEngine, type SearchResult } from "@zorvy/document-editor/diagnostics";
import { commandManager } from "@zorvy/document-editor/editing";
import { action, Initable, observable } from "@zorvy/signals";
import { BoyerMooreEngine } from "./BoyerMooreEngine.ts";
import { TwoWayEngine } from "./TwoWayEngine.ts";

const ENGINES = { quick: QuickSearchEngine, boyer: BoyerMooreEngine, twoway: TwoWayEngine };

export type EngineName = keyof typeof ENGINES;

/** Searches the document as its search bar does, beside that, and measures how long it takes. */
export class SearchTabStore extends Initable {
  @observable.ref accessor pattern = "";
  @observable.ref accessor engine: EngineName = "quick";
  /** Whether the search leaves the page time for other things. */
  @observable.ref accessor isAsync = true;
  /** How many matches the last search found that came to its end. */
  @observable.ref accessor found = 0;
  /** Nothing while a search runs. */
  @observable.ref accessor processTimeMs: number | undefined = 0;
  readonly #controller = new DocumentSearchController();
  #startedAt = 0;

  override init(): void {
    super.init();
    this.#controller.subscribe("complete", (results) => this.#complete(results));
    // What a running search has still to read may be gone.
    commandManager.emitter.subscribe("afterModelChange", () => {
      if (this.processTimeMs === undefined) this.#run();
    });
    this.onDestroy(() => this.#controller.stopSearching());
  }

  search(pattern: string): void {
    this.pattern = pattern;
    this.#run();
  }

  selectEngine(engine: EngineName): void {
    this.engine = engine;
    this.#run();
  }

  toggleAsync(): void {
    this.isAsync = !this.isAsync;
    this.#run();
  }

  @action #run(): void {
    const controller = this.#controller;
    controller.stopSearching();
    if (!this.pattern) {
      this.#show(0, 0);
      return;
    }
    this.processTimeMs = undefined;
    controller.use(new ENGINES[this.engine]());
    controller.setPattern(this.pattern);
    if (this.isAsync) controller.enableSuspend();
    else controller.disableSuspend();
    this.#startedAt = performance.now();
    controller.startSearching();
  }

  #complete(results: readonly SearchResult[]): void {
    this.#show(results.length, Math.round(performance.now() - this.#startedAt));
  }

  @action #show(found: number, processTimeMs: number): void {
    this.found = found;
    this.processTimeMs = processTimeMs;
  }
}
