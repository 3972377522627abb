import { DocumentSearchController, QuickSearchEngine, type SearchResult } from "@zorvy/document-editor/diagnostics";
import { commandManager } from "@zorvy/document-editor/editing";
import { action, Initable, observable } from "@zorvy/signals";
import { BoyerMooreEngine } from "./BoyerMooreEngine.ts";
import { TwoWayEngine } from "./TwoWayEngine.ts";

const ENGINES = { quick: QuickSearchEngine, boyer: BoyerMooreEngine, twoway: TwoWayEngine };

export type EngineName = keyof typeof ENGINES;

/** Searches the document like the search bar, but independently of it, and measures the time. */
export class SearchTabStore extends Initable {
  @observable.ref accessor pattern = "";
  @observable.ref accessor engine: EngineName = "quick";
  /** Whether the search yields to other tasks. */
  @observable.ref accessor isAsync = true;
  /** The number of matches of the last search that was completed. */
  @observable.ref accessor found = 0;
  /** `undefined` while a search is running. */
  @observable.ref accessor processTimeMs: number | undefined = 0;
  readonly #controller = new DocumentSearchController();
  #startedAt = 0;

  override init(): void {
    super.init();
    this.#controller.subscribe("complete", (results) => this.#complete(results));
    // The text that a running search still has to read may have been deleted.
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
