import { measureState, service } from "@zorvy/signals";

/**
 * Measures the calls of marked methods, separately for each entry point. Must be called before the classes with those
 * methods are loaded.
 */
export function measureCalls(): void {
  service.configure(measureState, (state) => Object.assign(state, { enabled: true, autoMeasure: true }));
}
