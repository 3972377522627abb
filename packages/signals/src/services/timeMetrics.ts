import { service } from "./service.ts";

/** The clock of one kind of work. */
export interface TimeMetric {
  start(): void;
  pause(): void;
  /** Ends the span. */
  stop(): void;
}

const inert: TimeMetric = { start() {}, pause() {}, stop() {} };

/** Lets long work mark its spans of time. It records nothing; a page may override it with a class that does. */
export class TimeMetrics {
  /** Begins a span. */
  time(_label: string): TimeMetric {
    return inert;
  }
}

export const timeMetrics = service(TimeMetrics, { replaceable: true });
