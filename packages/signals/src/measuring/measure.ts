import type { Method } from "../state/decorators.ts";
import { type Measurement, measureState } from "./MeasureState.ts";

/** Calls `fn`, and records its duration if a measurement run is active. */
export function measure<Result>(label: string, fn: () => Result): Result {
  if (!measureState.measurementActive) return fn();
  const { activeStack, measurements } = measureState;
  const parent = activeStack.at(-1);
  const record: Measurement = { label, duration: 0, children: [], start: 0, end: 0, parent };
  (parent?.children ?? measurements).push(record);
  activeStack.push(record);
  record.start = performance.now();
  try {
    return fn();
  } finally {
    record.end = performance.now();
    record.duration = record.end - record.start;
    activeStack.pop();
  }
}

/** Creates a measurement run for one call and all measured calls inside it. */
export function createMeasureRun() {
  let results: Measurement[] = [];
  return {
    measure<Result>(label: string, fn: () => Result): Result {
      measureState.measurementActive = true;
      try {
        return measure(label, fn);
      } finally {
        results = measureState.measurements;
        measureState.results.push([label, results]);
        measureState.measurementActive = false;
        measureState.measurements = [];
        measureState.activeStack = [];
      }
    },
    /** Returns the measurements of the last run. */
    getResults: (): Measurement[] => results,
  };
}

/** Decorates a method whose calls are measured. Returns the method unchanged if measuring is disabled. */
export function measured(label: string) {
  return <This, Args extends unknown[], Result>(method: Method<This, Args, Result>) => {
    if (!measureState.enabled) return method;
    return function (this: This, ...args: Args): Result {
      return measure(label, () => method.apply(this, args));
    };
  };
}

/** Decorates an entry point: with `autoMeasure`, each call is a separate run, unless it is inside another run. */
export function measuredEntry(label: string) {
  return <This, Args extends unknown[], Result>(method: Method<This, Args, Result>) => {
    if (!measureState.enabled) return method;
    return function (this: This, ...args: Args): Result {
      const isRun = measureState.autoMeasure && !measureState.measurementActive;
      const run = isRun ? createMeasureRun().measure : measure;
      return run(label, () => method.apply(this, args));
    };
  };
}
