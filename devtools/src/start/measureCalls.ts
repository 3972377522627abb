import { measureState, service } from "@zorvy/signals";

/** Has marked methods measured, each call of an entry point by itself. What is loaded before this stays as it is. */
export function measureCalls(): void {
  service.configure(measureState, (state) => Object.assign(state, { enabled: true, autoMeasure: true }));
}
