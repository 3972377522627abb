import { service } from "../services/service.ts";
import { printMeasurements } from "./printMeasurements.ts";

/** A measured call with the measured calls inside it. Times are in milliseconds. */
export interface Measurement {
  label: string;
  duration: number;
  children: Measurement[];
  start: number;
  end: number;
  parent?: Measurement;
}

/**
 * The measurements of this process. `enabled` must be set with `service.configure` before the measured classes are
 * loaded.
 */
export class MeasureState {
  /** The measured calls that are running now, the innermost last. */
  activeStack: Measurement[] = [];
  /** The outermost calls of the current run. */
  measurements: Measurement[] = [];
  measurementActive = false;
  /** The finished runs. */
  results: [label: string, measurements: Measurement[]][] = [];
  /** Whether each call of a `measuredEntry` method is a separate run. */
  autoMeasure = false;
  /** Whether decorated methods are measured at all. */
  enabled = false;

  /** Formats all finished runs. */
  print(): string {
    return this.results.map(([, measurements]) => printMeasurements(measurements)).join("");
  }
}

export const measureState = service(MeasureState);
