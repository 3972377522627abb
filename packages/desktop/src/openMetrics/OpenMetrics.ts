import type { OpeningMeasurements } from "@zorvy/desktop-ipc";
import type { OpenMetricStage, OpenMetricsAnalysis } from "@zorvy/desktop-ipc/devtools";
import { logger } from "@zorvy/signals";
import type { Measurements } from "./Measurements.ts";
import type { OpenStages } from "./OpenStages.ts";
import { openMetricStages } from "./openMetricStages.ts";
import { openMetricsAnalysis } from "./openMetricsAnalysis.ts";

export interface OpenMetricsSnapshot extends Measurements {
  stages: OpenMetricStage[];
  analysis: OpenMetricsAnalysis;
}

/** Collects what the opening of a document took in all its processes, and logs it once the user can begin. */
export class OpenMetrics {
  readonly #measured: Measurements;

  /** The marks go on being filled by whoever made them. */
  constructor(marks: OpenStages, dimensions: Measurements["dimensions"]) {
    const main = { timeOriginMs: performance.timeOrigin, marks, spans: {} };
    this.#measured = { schemaVersion: 1, status: "opening", dimensions, main, renderer: null };
  }

  mark(stage: keyof OpenStages): void {
    this.#measured.main.marks[stage] ??= performance.now();
  }

  /** Runs some work, and adds the time that it takes to a span. */
  async span<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
    const { spans } = this.#measured.main;
    const start = performance.now();
    try {
      return await work();
    } finally {
      spans[name] = (spans[name] ?? 0) + performance.now() - start;
    }
  }

  /** Notes how long the worker took, its start included, and what it has measured itself. */
  addPreparation(duration: number, reported: Readonly<Record<string, number>>): void {
    const { dimensions } = this.#measured;
    dimensions.utilityPreparationMs = duration;
    for (const [name, value] of Object.entries(reported)) dimensions[`utility.${name}`] = value;
  }

  /** Notes which page the measurements are for: the first one that the window loads. */
  beginRenderer(timeOriginMs: number): void {
    this.#measured.renderer ??= { timeOriginMs, marks: { navigationStart: 0 } };
  }

  /** Takes over the marks of a page. Returns false when no page was expected to have any. */
  acceptRenderer({ timeOriginMs, marks }: OpeningMeasurements): boolean {
    const { renderer, status } = this.#measured;
    if (!renderer) return false;
    if (timeOriginMs !== renderer.timeOriginMs) return true;
    renderer.marks = { ...marks, ...renderer.marks };
    if (status === "opening" && marks.editorReady !== undefined) {
      this.mark("editorReadyReceived");
      this.finish("ready");
    }
    return true;
  }

  /** Ends the measurement; only the first call counts. */
  finish(status: Exclude<Measurements["status"], "opening">): void {
    if (this.#measured.status !== "opening") return;
    this.#measured.status = status;
    logger.info("File open summary", "desktop", { additional: { summary: structuredClone(this.#measured) } });
  }

  snapshot(): OpenMetricsSnapshot {
    const measured = structuredClone(this.#measured);
    return { ...measured, stages: openMetricStages(measured), analysis: openMetricsAnalysis(measured) };
  }
}
