import type { OpeningMeasurements } from "@zorvy/desktop-ipc";
import type { OpenMetricStage, OpenMetricsAnalysis } from "@zorvy/desktop-ipc/devtools";
import { logger } from "@zorvy/signals";
import { isTime } from "./isTime.ts";
import type { Measurements } from "./Measurements.ts";
import type { OpenStages } from "./OpenStages.ts";
import { openMetricStages } from "./openMetricStages.ts";
import { openMetricsAnalysis } from "./openMetricsAnalysis.ts";

export interface OpenMetricsSnapshot extends Measurements {
  stages: OpenMetricStage[];
  analysis: OpenMetricsAnalysis;
}

/**
 * Collects what the opening of a document took in all its processes, and logs it once the user can begin. Times saves,
 * too.
 */
export class OpenMetrics {
  readonly #measured: Measurements;
  /** When each operation began that is being timed. */
  readonly #tracked = new Map<string, number>();

  /** The marks go on being filled by whoever made them. */
  constructor(marks: OpenStages, dimensions: Measurements["dimensions"]) {
    const main = { timeOriginMs: performance.timeOrigin, marks, spans: {} };
    this.#measured = { schemaVersion: 1, status: "opening", dimensions, main, renderer: null };
  }

  /** Sets a mark. One that is set stays as it is. */
  mark(name: keyof OpenStages, time = performance.now()): void {
    if (isTime(time)) this.#measured.main.marks[name] ??= time;
  }

  addSpan(name: string, duration: number): void {
    const { spans } = this.#measured.main;
    if (isTime(duration)) spans[name] = (spans[name] ?? 0) + duration;
  }

  /** Runs some work, and adds the time that it takes to a span. */
  async span<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
    const start = performance.now();
    try {
      return await work();
    } finally {
      this.addSpan(name, performance.now() - start);
    }
  }

  setDimensions(dimensions: Measurements["dimensions"]): void {
    Object.assign(this.#measured.dimensions, dimensions);
  }

  /** Notes how long the worker took to encode the document for the page that opens it, and into how many bytes. */
  recordOpeningEncoding(durationMs: number, bytes: number): void {
    const { status, dimensions } = this.#measured;
    if (status !== "opening" || "snapshotBytes" in dimensions) return;
    if (isTime(durationMs) && Number.isInteger(bytes) && bytes > 0) {
      this.setDimensions({ utilityEncodingMs: durationMs, snapshotBytes: bytes });
    }
  }

  /**
   * Notes which page the measurements are for: the first one that the window loads. Returns false for a time that is
   * none.
   */
  beginRenderer(timeOriginMs: number): boolean {
    if (!isTime(timeOriginMs)) return false;
    this.#measured.renderer ??= { timeOriginMs, marks: { navigationStart: 0 } };
    return true;
  }

  /** Takes over the marks of a page. Returns false when no page was expected to have any. */
  acceptRenderer({ timeOriginMs, marks }: OpeningMeasurements): boolean {
    const { renderer, status } = this.#measured;
    if (!renderer) return false;
    if (timeOriginMs !== renderer.timeOriginMs) return true;
    renderer.marks = { ...marks, ...renderer.marks };
    if (status === "opening" && renderer.marks.editorReady !== undefined) {
      this.mark("editorReadyReceived");
      this.finish("ready");
    }
    return true;
  }

  /** Ends the measurement; only the first call counts. */
  finish(status: Exclude<Measurements["status"], "opening">): void {
    if (this.#measured.status !== "opening") return;
    this.#measured.status = status;
    // Whoever waits for the document or its window comes first.
    setImmediate(() => logger.info("File open summary", "desktop", { additional: { summary: this.measurements() } }));
  }

  measurements(): Measurements {
    return structuredClone(this.#measured);
  }

  snapshot(): OpenMetricsSnapshot {
    const measured = this.measurements();
    const document = { ...measured, stages: openMetricStages(measured) };
    return { ...document, analysis: openMetricsAnalysis(document) };
  }

  /** Begins to time an operation. */
  track(operation: string): void {
    this.#tracked.set(operation, performance.now());
  }

  /** Logs how long an operation has taken since `track`. */
  commit(operation: string): void {
    const time = performance.now() - this.#tracked.get(operation)!;
    this.#tracked.delete(operation);
    logger.info(`Finish ${operation} operation`, "desktop", { additional: { time } });
  }
}
