import * as v from "valibot";

const milliseconds = v.nullable(v.number());
/** A time between two processes is known only as far as their clocks can be compared. */
const bounds = v.nullable(v.object({ minMs: v.number(), maxMs: v.number() }));

const stage = v.object({
  id: v.string(),
  process: v.picklist(["main", "renderer", "utility"]),
  group: v.picklist(["runtime", "file", "ipc", "model"]),
  title: v.string(),
  description: v.string(),
  measurement: v.picklist(["interval", "accumulated"]),
  from: v.nullable(v.string()),
  to: v.nullable(v.string()),
  startMs: milliseconds,
  endMs: milliseconds,
  durationMs: milliseconds,
});
/** A part of an opening: the time between two marks, or the sum of some work. What wasn't measured is null. */
export type OpenMetricStage = v.InferOutput<typeof stage>;

const analysis = v.object({
  errors: v.array(v.string()),
  missingRendererStages: v.array(v.string()),
  rendererAccountedMs: v.number(),
  openFileUnattributedMs: milliseconds,
  filePreparationUnattributedMs: milliseconds,
  openingToReady: bounds,
  readyNotificationDelay: bounds,
  timeOriginDisagreementMs: milliseconds,
});
/** Whether the measurements of an opening agree with each other, and what time no stage accounts for. */
export type OpenMetricsAnalysis = v.InferOutput<typeof analysis>;

export const openMetricsReport = v.object({
  status: v.picklist(["opening", "ready", "failed", "closed"]),
  /** Each process has a clock of its own. That of the page begins with its navigation. */
  main: v.object({ marks: v.object({ openStart: v.optional(v.number()) }) }),
  stages: v.array(stage),
  analysis,
});
/** What the opening of a window's document took. */
export type OpenMetricsReport = v.InferOutput<typeof openMetricsReport>;
