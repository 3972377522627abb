import * as v from "valibot";

const milliseconds = v.nullable(v.number());
/** A time between two processes is only known within the accuracy with which their clocks can be compared. */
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
/** A stage of opening: the time between two marks, or the sum of some work. Values that weren't measured are `null`. */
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
/** Whether the measurements are consistent, and how much time isn't covered by any stage. */
export type OpenMetricsAnalysis = v.InferOutput<typeof analysis>;

export const openMetricsReport = v.object({
  status: v.picklist(["opening", "ready", "failed", "closed"]),
  /** Each process has its own clock. That of the renderer starts with the navigation. */
  main: v.object({ marks: v.object({ openStart: v.optional(v.number()) }) }),
  stages: v.array(stage),
  analysis,
});
/** The measurements of opening a window's document. */
export type OpenMetricsReport = v.InferOutput<typeof openMetricsReport>;
