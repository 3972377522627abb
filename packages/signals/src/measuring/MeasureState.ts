import { service } from "../services/service.ts";
import { printMeasurements } from "./printMeasurements.ts";

/** One measured call and the measured calls inside it. Times are in milliseconds. */
export interface Measurement {
  label: string;
  duration: number;
  children: Measurement[];
  start: number;
  end: number;
  parent?: Measurement;
}

/**
 * What is measured in this process. `enabled` must be set with `service.configure` before marked classes are loaded.
 */
export class MeasureState {
  /** The calls under way, the innermost last. */
  activeStack: Measurement[] = [];
  /** The outermost calls of the current run. */
  measurements: Measurement[] = [];
  measurementActive = false;
  /** The finished runs, each with its label. */
  results: [label: string, measurements: Measurement[]][] = [];
  /** Whether each call of an entry point is a run of its own. */
  autoMeasure = false;
  /** Whether marked methods are measured at all. */
  enabled = false;

  /** The reports of all finished runs. */
  print(): string {
    return this.results.map(([, measurements]) => printMeasurements(measurements)).join("");
  }
}

export const measureState = service(MeasureState);
