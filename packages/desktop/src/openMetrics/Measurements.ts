import type { OpeningMeasurements } from "@zorvy/desktop-ipc";
import type { OpenStages } from "./OpenStages.ts";

/** The measurements of opening a document. Each process has its own clock. All times are in milliseconds. */
export interface Measurements {
  schemaVersion: 1;
  status: "opening" | "ready" | "failed" | "closed";
  /** Names of the worker's measurements begin with "utility.". */
  dimensions: Record<string, string | number | boolean>;
  main: { timeOriginMs: number; marks: OpenStages; spans: Record<string, number> };
  renderer: OpeningMeasurements | null;
}
