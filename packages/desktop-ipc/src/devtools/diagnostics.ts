import * as v from "valibot";
import { openMetricsReport } from "./openMetrics.ts";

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
  /** What an installed copy has left. One that runs from its source has no updater. */
  updater: v.object({
    /** By their paths below the updater's folder. */
    files: v.array(v.object({ path: v.string(), bytes: v.number() })),
    /** Whether there are more. */
    truncated: v.boolean(),
  }),
  /** Nothing when that can't be read. */
  introDismissed: v.nullable(v.boolean()),
});
export type DesktopStatus = v.InferOutput<typeof desktopStatus>;
