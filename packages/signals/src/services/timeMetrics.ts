import { service } from "./service.ts";

/** A timer for one kind of work. */
export interface TimeMetric {
  start(): void;
  pause(): void;
  /** Ends the measured interval. */
  stop(): void;
}

const inert: TimeMetric = { start() {}, pause() {}, stop() {} };

/**
 * Measures the duration of long work. Does nothing by default; a renderer may override it with a class that records it.
 */
export class TimeMetrics {
  /** Starts a measured interval. */
  time(_label: string): TimeMetric {
    return inert;
  }
}

export const timeMetrics = service(TimeMetrics, { replaceable: true });
