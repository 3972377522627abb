import * as v from "valibot";
import { openMetricsReport } from "./openMetricsReport.ts";

const logEntry = v.object({
  /** Rises by one with each line. */
  sequence: v.number(),
  /** When the line was logged, as an ISO text. */
  timestamp: v.string(),
  level: v.string(),
  source: v.picklist(["main", "renderer"]),
  text: v.string(),
});
/** A line of the log, as developers see it. */
export type CapturedLogEntry = v.InferOutput<typeof logEntry>;

export const diagnostics = v.object({
  /** Goes up each time the log is cleared. */
  generation: v.number(),
  /** The sequence number of the latest line. */
  cursor: v.number(),
  /** How many lines have gone before they could be read. */
  dropped: v.number(),
  entries: v.array(logEntry),
  /** What the opening of the window's document took; nothing in the start window. */
  metrics: v.nullable(openMetricsReport),
});
/** What a window hears of the application while it runs. */
export type Diagnostics = v.InferOutput<typeof diagnostics>;
export type CapturedLog = Omit<Diagnostics, "metrics">;

export const desktopStatus = v.object({
  currentVersion: v.string(),
  updater: v.object({
    /** Where it stands, whatever a simulation shows. */
    status: v.string(),
    availableVersion: v.nullable(v.string()),
    /** Why its last work has come to nothing. */
    error: v.nullable(
      v.object({
        description: v.string(),
        code: v.string(),
        phase: v.string(),
        causes: v.array(v.string()),
        context: v.record(v.string(), v.nullable(v.union([v.string(), v.number(), v.boolean()]))),
      }),
    ),
    /** Whether it won't look for updates any more before the next start. */
    stopped: v.boolean(),
    /** A copy that runs from its source has no updater. */
    enabled: v.boolean(),
    /** By their paths below the updater's folder. */
    files: v.array(v.object({ path: v.string(), bytes: v.number(), version: v.optional(v.string()) })),
    /** Whether there are more. */
    truncated: v.boolean(),
  }),
  /** Nothing when that can't be read. */
  introDismissed: v.nullable(v.boolean()),
});
export type DesktopStatus = v.InferOutput<typeof desktopStatus>;
