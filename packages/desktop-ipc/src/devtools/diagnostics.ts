import * as v from "valibot";
import { openMetricsReport } from "./openMetricsReport.ts";

const logEntry = v.object({
  /** Incremented with each line. */
  sequence: v.number(),
  /** The time of the line, as an ISO string. */
  timestamp: v.string(),
  level: v.string(),
  source: v.picklist(["main", "renderer"]),
  text: v.string(),
});
/** A line of the log, as shown to developers. */
export type CapturedLogEntry = v.InferOutput<typeof logEntry>;

export const diagnostics = v.object({
  /** Incremented when the log is cleared. */
  generation: v.number(),
  /** The sequence number of the latest line. */
  cursor: v.number(),
  /** How many lines were discarded before they were read. */
  dropped: v.number(),
  entries: v.array(logEntry),
  /** The measurements of opening the window's document, or `null` in the start window. */
  metrics: v.nullable(openMetricsReport),
});
/** The state of the application that a window's developer tools show. */
export type Diagnostics = v.InferOutput<typeof diagnostics>;
export type CapturedLog = Omit<Diagnostics, "metrics">;

export const desktopStatus = v.object({
  currentVersion: v.string(),
  updater: v.object({
    /** The real state, even during a simulation. */
    status: v.string(),
    availableVersion: v.nullable(v.string()),
    /** Why the last operation failed. */
    error: v.nullable(
      v.object({
        description: v.string(),
        code: v.string(),
        phase: v.string(),
        causes: v.array(v.string()),
        context: v.record(v.string(), v.nullable(v.union([v.string(), v.number(), v.boolean()]))),
      }),
    ),
    /** Whether no further check runs until the next start. */
    stopped: v.boolean(),
    /** `false` for a copy that runs from source. */
    enabled: v.boolean(),
    /** With paths relative to the updater's folder. */
    files: v.array(v.object({ path: v.string(), bytes: v.number(), version: v.optional(v.string()) })),
    /** Whether there are more files. */
    truncated: v.boolean(),
  }),
  /** `null` if the setting can't be read. */
  introDismissed: v.nullable(v.boolean()),
});
export type DesktopStatus = v.InferOutput<typeof desktopStatus>;
