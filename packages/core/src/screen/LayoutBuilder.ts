import { textMeasurer } from "@zorvy/graphics";
import { DocumentLayout, layoutExtras, type PageLayout } from "@zorvy/mapper";
import { action, flowScheduler, Initable, logger, observable, reaction, timeMetrics, when } from "@zorvy/signals";
import { startTimer, type Task, VError } from "@zorvy/utils";
import { type DocumentNode, displayedTree, showRevisedTree } from "@zorvy/zizove";

/** How long the layout may hold the page before something else gets its turn. A frame has 16 ms. */
const SLICE_MS = 6;
/** Long enough for the next frame to be painted. */
const REST_MS = 18;

/** Keeps the pages of a document laid out while it changes, in slices between which the user can go on. */
export class LayoutBuilder extends Initable {
  readonly layout: DocumentLayout;
  /** The pages as far as they are known. */
  @observable.ref accessor pages: readonly PageLayout[] = [];
  @observable.ref accessor state: "building" | "complete" | "failed" = "building";
  readonly #flow = flowScheduler.createFlow(SLICE_MS, 0);
  #update: Task<void> | undefined;
  #isScheduled = false;
  #stopResting = () => {};

  /** `findPagesInSight` returns the indexes of the first and the last. */
  constructor(
    private readonly document: DocumentNode,
    private readonly findPagesInSight: () => readonly [number, number] = () => [0, 0],
  ) {
    super();
    this.layout = new DocumentLayout(document);
  }

  override init(): void {
    super.init();
    this.onDestroy(() => flowScheduler.cancel(this.#flow));
    this.onDestroy(() => this.#stopResting());
    this.onDestroy(showRevisedTree(this.document));
    textMeasurer.familyChanged(() => this.#schedule());
    reaction(
      // A new list each time, so every change of the document counts, whatever else stays the same.
      () => [this.document.observeChanges(), displayedTree(), this.document.revisions.mode, layoutExtras.present],
      () => this.#schedule(),
      { fireImmediately: true },
    );
  }

  /** Resolves when the pages show all of the document as it is now, and rejects when they can't be made. */
  async whenLaidOut(): Promise<void> {
    await when(() => this.state !== "building");
    if (this.state === "failed") throw new VError("The document can't be laid out");
  }

  /**
   * Lays out at once, and as far as it takes, for what can't wait: a key or a click that goes by what the pages show.
   */
  layOutUntil(isEnough: () => boolean): void {
    while (this.state === "building" && !isEnough()) this.#step();
  }

  /** Whatever one task changes is laid out together. */
  @action #schedule(): void {
    flowScheduler.cancel(this.#flow);
    this.#stopResting();
    this.#update = this.layout.update();
    this.state = "building";
    if (this.#isScheduled) return;
    this.#isScheduled = true;
    queueMicrotask(() => {
      this.#isScheduled = false;
      if (this.active) this.#begin();
    });
  }

  /** What is in sight comes first, and the rest leaves the frame that shows it alone. */
  #begin(): void {
    const [first, last] = this.findPagesInSight();
    const stopAt = performance.now() + SLICE_MS;
    // Only the first step looks at what has changed.
    if (this.state === "building") this.#step();
    this.layOutUntil(() => this.layout.isLayoutReadyThrough(last) || performance.now() > stopAt);
    if (this.state !== "building") return;
    const isReady = this.layout.isLayoutReadyThrough(last);
    if (!isReady) this.#try(() => this.layout.preview(first, last));
    // The flow only fails by being cancelled.
    const goOn = () => void flowScheduler.add(this.#flow, this.#build()).catch(() => {});
    this.#stopResting = startTimer(goOn, isReady ? REST_MS : 0);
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

  /** The work returns whether the pages are complete with it. */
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
