import { textMeasurer } from "@zorvy/graphics";
import { DocumentLayout, layoutExtras, type PageLayout } from "@zorvy/mapper";
import { action, flowScheduler, Initable, logger, observable, reaction, timeMetrics, when } from "@zorvy/signals";
import { startTimer, type Task, VError } from "@zorvy/utils";
import { type DocumentNode, displayedTree, showRevisedTree } from "@zorvy/zizove";

/** The maximum time for which the layout blocks other tasks. A frame takes 16 ms. */
const SLICE_MS = 6;
/** Pause before the remaining pages are laid out, so that the browser can paint the visible ones first. */
const PAUSE_MS = 18;

/**
 * Updates the pages of a document when it changes. The work is divided into short steps, so that the editor remains
 * responsive.
 */
export class LayoutBuilder extends Initable {
  readonly layout: DocumentLayout;
  /** The pages that have been laid out so far. */
  @observable.ref accessor pages: readonly PageLayout[] = [];
  @observable.ref accessor state: "building" | "complete" | "failed" = "building";
  readonly #flow = flowScheduler.createFlow(SLICE_MS, 0);
  #update: Task<void> | undefined;
  #isScheduled = false;
  #cancelPause = () => {};

  /** `findVisiblePages` returns the indexes of the first and the last visible page. */
  constructor(
    private readonly document: DocumentNode,
    private readonly findVisiblePages: () => readonly [number, number] = () => [0, 0],
  ) {
    super();
    this.layout = new DocumentLayout(document);
  }

  override init(): void {
    super.init();
    this.onDestroy(() => flowScheduler.cancel(this.#flow));
    this.onDestroy(() => this.#cancelPause());
    this.onDestroy(showRevisedTree(this.document));
    textMeasurer.familyChanged(() => this.#schedule());
    reaction(
      // The list is new each time, so that every change of the document has an effect, even if the other values stay
      // the same.
      () => [this.document.observeChanges(), displayedTree(), this.document.revisions.mode, layoutExtras.loadedModules],
      () => this.#schedule(),
      { fireImmediately: true },
    );
  }

  /** Resolves when the pages match the current document. Rejects if the layout fails. */
  async whenLaidOut(): Promise<void> {
    await when(() => this.state !== "building");
    if (this.state === "failed") throw new VError("The document can't be laid out");
  }

  /**
   * Lays out pages synchronously until `isEnough` returns `true`. Used for keys and clicks whose result depends on the
   * displayed pages.
   */
  layOutUntil(isEnough: () => boolean): void {
    while (this.state === "building" && !isEnough()) this.#step();
  }

  /** All changes in one task are laid out together. */
  @action #schedule(): void {
    flowScheduler.cancel(this.#flow);
    this.#cancelPause();
    this.#update = this.layout.update();
    this.state = "building";
    if (this.#isScheduled) return;
    this.#isScheduled = true;
    queueMicrotask(() => {
      this.#isScheduled = false;
      if (this.active) this.#start();
    });
  }

  /** Lays out the visible pages first. The other pages follow after the frame that displays the visible ones. */
  #start(): void {
    const [first, last] = this.findVisiblePages();
    const stopAt = performance.now() + SLICE_MS;
    // The first step always runs, because it detects what has changed.
    if (this.state === "building") this.#step();
    this.layOutUntil(() => this.layout.isLayoutReadyThrough(last) || performance.now() > stopAt);
    if (this.state !== "building") return;
    const isReady = this.layout.isLayoutReadyThrough(last);
    if (!isReady) this.#try(() => this.layout.preview(first, last));
    // The flow is rejected only if it is cancelled.
    const build = () => void flowScheduler.add(this.#flow, this.#build()).catch(() => {});
    this.#cancelPause = startTimer(build, isReady ? PAUSE_MS : 0);
  }

  *#build(): Task<void> {
    while (this.state === "building") {
      this.#step();
      yield;
    }
  }

  #step(): void {
    const update = this.#update!;
    this.#try(() => update.next().done && update === this.#update);
  }

  /** Runs a part of the layout. `work` returns whether the pages are complete afterwards. */
  #try(work: () => unknown): void {
    const timer = timeMetrics.time("Layout");
    try {
      this.#publish(work() ? "complete" : "building");
    } catch (error) {
      logger.error("The document can't be laid out", "mapper", { error });
      this.#publish("failed");
    }
    if (this.state === "building") timer.pause();
    else timer.stop();
  }

  @action #publish(state: this["state"]): void {
    this.pages = this.layout.pages;
    this.state = state;
  }
}
