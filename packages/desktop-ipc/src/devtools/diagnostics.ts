import * as v from "valibot";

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

export const capturedLog = v.object({
  /** Goes up each time the log is cleared. */
  generation: v.number(),
  /** The sequence number of the latest line. */
  cursor: v.number(),
  /** How many lines have gone before they could be read. */
  dropped: v.number(),
  entries: v.array(logEntry),
});
export type CapturedLog = v.InferOutput<typeof capturedLog>;

export const diagnostics = v.object({
  ...capturedLog.entries,
  session: v.number(),
  /** What the opening of the window's document took; nothing in the start window. */
  metrics: v.nullable(v.looseObject({ schemaVersion: v.literal(1) })),
});
/** The lines that are new to a session. */
export type Diagnostics = v.InferOutput<typeof diagnostics>;

export const desktopStatus = v.object({
  currentVersion: v.string(),
  updater: v.object({
    status: v.string(),
    availableVersion: v.nullable(v.string()),
    error: v.nullable(
      v.object({
        description: v.string(),
        code: v.string(),
        phase: v.string(),
        causes: v.array(v.string()),
        context: v.record(v.string(), v.unknown()),
      }),
    ),
    /** No more checks until the next start. */
    stopped: v.boolean(),
    /** Whether the build has an updater. */
    enabled: v.boolean(),
    /** By their paths below the updater's folder. */
    files: v.array(v.object({ path: v.string(), bytes: v.number(), version: v.optional(v.string()) })),
    truncated: v.boolean(),
  }),
  /** Nothing when that can't be read. */
  introDismissed: v.nullable(v.boolean()),
});
export type DesktopStatus = v.InferOutput<typeof desktopStatus>;
