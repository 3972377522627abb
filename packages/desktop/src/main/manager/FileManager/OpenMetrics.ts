import type { OpeningMeasurements } from "@zorvy/desktop-ipc";
import { logger } from "@zorvy/signals";
import type { OpenStages } from "../WindowManager/EditedDocument.ts";

type Dimension = string | number | boolean;

/** Collects what the opening of a document took in all its processes, and logs it once the user can begin. */
export class OpenMetrics {
  readonly #stages: OpenStages;
  readonly #dimensions: Record<string, Dimension>;
  #renderer: OpeningMeasurements | undefined;
  #isOpening = true;

  /** The stages go on being filled by whoever made them. */
  constructor(stages: OpenStages, dimensions: Record<string, Dimension>) {
    this.#stages = stages;
    this.#dimensions = dimensions;
  }

  mark(stage: keyof OpenStages): void {
    this.#stages[stage] ??= performance.now();
  }

  /** Adds what a process has measured, under names that begin with that of the process. */
  addDurations(process: string, durations: Readonly<Record<string, number>>): void {
    for (const [stage, duration] of Object.entries(durations)) this.#dimensions[`${process}.${stage}`] = duration;
  }

  /** Notes which page the measurements are for: the first one that the window loads. */
  beginRenderer(timeOriginMs: number): void {
    this.#renderer ??= { timeOriginMs, marks: { navigationStart: 0 } };
  }

  /** Takes over the marks of a page. Answers false when no page was expected to have any. */
  acceptRenderer({ timeOriginMs, marks }: OpeningMeasurements): boolean {
    if (!this.#renderer) return false;
    if (timeOriginMs !== this.#renderer.timeOriginMs) return true;
    this.#renderer.marks = { ...marks, ...this.#renderer.marks };
    if (this.#isOpening && marks.editorReady !== undefined) {
      this.mark("editorReadyReceived");
      this.finish("ready");
    }
    return true;
  }

  /** Ends the measurement; only the first call counts. */
  finish(status: "ready" | "failed" | "closed"): void {
    if (!this.#isOpening) return;
    this.#isOpening = false;
    const summary = {
      schemaVersion: 1,
      status,
      dimensions: this.#dimensions,
      main: { timeOriginMs: performance.timeOrigin, marks: this.#stages },
      renderer: this.#renderer ?? null,
    };
    logger.info("File open summary", "desktop", { additional: { summary } });
  }
}
