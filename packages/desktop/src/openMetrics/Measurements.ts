import type { OpeningMeasurements } from "@zorvy/desktop-ipc";
import type { OpenStages } from "./OpenStages.ts";

/** What was measured while a document opened. Each process has a clock of its own; all times are milliseconds. */
export interface Measurements {
  schemaVersion: 1;
  status: "opening" | "ready" | "failed" | "closed";
  /** What the worker has measured begins with "utility.". */
  dimensions: Record<string, string | number | boolean>;
  main: { timeOriginMs: number; marks: OpenStages; spans: Record<string, number> };
  renderer: OpeningMeasurements | null;
}
