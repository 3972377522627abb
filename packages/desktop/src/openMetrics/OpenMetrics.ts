import type { OpeningMeasurements } from "@zorvy/desktop-ipc";
import type { OpenMetricStage, OpenMetricsAnalysis } from "@zorvy/desktop-ipc/devtools";
import { logger } from "@zorvy/signals";
import { isValidTime } from "./isValidTime.ts";
import type { Measurements } from "./Measurements.ts";
import type { OpenStages } from "./OpenStages.ts";
import { openMetricStages } from "./openMetricStages.ts";
import { openMetricsAnalysis } from "./openMetricsAnalysis.ts";

export interface OpenMetricsSnapshot extends Measurements {
  stages: OpenMetricStage[];
  analysis: OpenMetricsAnalysis;
}

/**
 * Collects the measurements of opening a document from all processes, and logs them when the document can be edited.
 * Also measures saves.
 */
export class OpenMetrics {
  readonly #measured: Measurements;
  /** The start times of the operations that are being measured. */
  readonly #tracked = new Map<string, number>();

  /** The caller may continue to add to `marks`. */
  constructor(marks: OpenStages, dimensions: Measurements["dimensions"]) {
    const main = { timeOriginMs: performance.timeOrigin, marks, spans: {} };
    this.#measured = { schemaVersion: 1, status: "opening", dimensions, main, renderer: null };
  }

  /** Sets a mark, unless it is already set. */
  mark(name: keyof OpenStages, time = performance.now()): void {
    if (isValidTime(time)) this.#measured.main.marks[name] ??= time;
  }

  addSpan(name: string, duration: number): void {
    const { spans } = this.#measured.main;
    if (isValidTime(duration)) spans[name] = (spans[name] ?? 0) + duration;
  }

  /** Runs `work`, and adds its duration to a span. */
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

  /** Records how long the worker took to encode the document for the renderer, and the resulting size. */
  recordOpeningEncoding(durationMs: number, bytes: number): void {
    const { status, dimensions } = this.#measured;
    if (status !== "opening" || "snapshotBytes" in dimensions) return;
    if (isValidTime(durationMs) && Number.isInteger(bytes) && bytes > 0) {
      this.setDimensions({ utilityEncodingMs: durationMs, snapshotBytes: bytes });
    }
  }

  /** Records which renderer is measured: the first one of the window. Returns `false` if the time is invalid. */
  beginRenderer(timeOriginMs: number): boolean {
    if (!isValidTime(timeOriginMs)) return false;
    this.#measured.renderer ??= { timeOriginMs, marks: { navigationStart: 0 } };
    return true;
  }

  /** Adds the marks of a renderer. Returns `false` if none was expected to send any. */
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

  /** Ends the measurement. Further calls have no effect. */
  finish(status: Exclude<Measurements["status"], "opening">): void {
    if (this.#measured.status !== "opening") return;
    this.#measured.status = status;
    // Logged later, so that it doesn't delay the document or its window.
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

  /** Starts measuring an operation. */
  track(operation: string): void {
    this.#tracked.set(operation, performance.now());
  }

  /** Logs the duration of an operation since `track`. */
  commit(operation: string): void {
    const time = performance.now() - this.#tracked.get(operation)!;
    this.#tracked.delete(operation);
    logger.info(`Finish ${operation} operation`, "desktop", { additional: { time } });
  }
}
