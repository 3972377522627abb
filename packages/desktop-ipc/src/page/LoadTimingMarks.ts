import { logger } from "@zorvy/signals";
import { err, toError } from "@zorvy/utils";
import type { OpeningMeasurements, PageMark } from "../payloads/fileState.ts";
import type { Answer } from "../peer/ChannelAdapter.ts";
import type { EditorWindowChannels } from "../tables/editorWindowChannels.ts";

const paintMarks: Readonly<Record<string, PageMark>> = {
  "first-paint": "firstPaint",
  "first-contentful-paint": "firstContentfulPaint",
};

/**
 * Collects the times of a renderer's startup stages and sends them to the main process, which combines them with its
 * own. Sends nothing until the first response to the renderer's file request.
 */
export class LoadTimingMarks {
  readonly #marks: OpeningMeasurements["marks"] = { navigationStart: 0 };
  readonly #send: (report: OpeningMeasurements) => void;
  readonly #clock: Pick<Performance, "timeOrigin" | "now">;
  #isScheduled = false;
  #isConnected = false;

  constructor(
    send: (report: OpeningMeasurements) => void,
    clock: Pick<Performance, "timeOrigin" | "now"> = performance,
  ) {
    this.#send = send;
    this.#clock = clock;
  }

  /** Sets a mark, in milliseconds since the page's time origin, unless it is already set. */
  mark(name: PageMark, time = this.#clock.now()): void {
    if (!Number.isFinite(time) || time < 0 || Object.hasOwn(this.#marks, name)) return;
    this.#marks[name] = time;
    // Makes the mark visible in profiles and to automation.
    performance.mark(`zorvy:${name}`, { startTime: time });
    this.publish();
  }

  /** Sends all marks at the end of the current task. */
  publish(): void {
    if (this.#isScheduled || !this.#isConnected) return;
    this.#isScheduled = true;
    queueMicrotask(() => {
      this.#isScheduled = false;
      if (this.#marks.editorReady !== undefined) this.#marks.editorReadyReportSent ??= this.#clock.now();
      this.#send({ timeOriginMs: this.#clock.timeOrigin, marks: { ...this.#marks } });
    });
  }

  /** Requests the window's file from the main process. Never rejects. */
  async requestFile({ OpenFile }: Pick<EditorWindowChannels, "OpenFile">): ReturnType<typeof OpenFile.ask> {
    try {
      return await this.receive(() => OpenFile.ask({ timeOriginMs: this.#clock.timeOrigin }));
    } catch (error) {
      return err(`IPC connection lost while requesting the file: ${toError(error).message}`);
    }
  }

  /** Runs a request for the window's file, and marks its start and its success. */
  async receive<T>(ask: () => Promise<Answer<T>>): Promise<Answer<T>> {
    this.mark("openFileStart");
    const answer = await ask();
    this.#isConnected = true;
    this.publish();
    if (answer.ok) this.mark("snapshotReceived");
    return answer;
  }

  /** Adds the browser's own timings, including later ones. Returns the function that stops observing them. */
  observeBrowser(): () => void {
    this.recordBrowserEntries(performance.getEntriesByType("navigation"));
    this.recordBrowserEntries(performance.getEntriesByType("paint"));
    const observer = new PerformanceObserver((list) => this.recordBrowserEntries(list.getEntries()));
    for (const type of ["navigation", "paint"]) observer.observe({ type, buffered: true });
    return () => observer.disconnect();
  }

  recordBrowserEntries(entries: readonly PerformanceEntry[]): void {
    for (const entry of entries) {
      const paintMark = entry.entryType === "paint" && paintMarks[entry.name];
      if (paintMark) this.mark(paintMark, entry.startTime);
      if (entry.entryType !== "navigation") continue;
      const { domInteractive, domContentLoadedEventEnd, loadEventEnd } = entry as PerformanceNavigationTiming;
      // 0 means that this hasn't happened yet.
      if (domInteractive > 0) this.mark("domInteractive", domInteractive);
      if (domContentLoadedEventEnd > 0) this.mark("domContentLoaded", domContentLoadedEventEnd);
      if (loadEventEnd > 0) this.mark("loadEventEnd", loadEventEnd);
    }
  }
}

/** Sends a report of `LoadTimingMarks`. A closed channel is ignored, as measurements aren't essential. */
export async function reportOpeningMeasurements(
  { Metric }: Pick<EditorWindowChannels, "Metric">,
  report: OpeningMeasurements,
): Promise<void> {
  try {
    const answer = await Metric.ask(report);
    if (answer.ok) return;
    logger.warn("Opening measurements were rejected", "desktop", { additional: { reason: answer.error } });
  } catch {
    // The window is being closed.
  }
}
