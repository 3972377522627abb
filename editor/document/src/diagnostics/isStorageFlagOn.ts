/** Whether a key of the local storage has the value "true". */
export function isStorageFlagOn(key: string): boolean {
  try {
    return localStorage.getItem(key) === "true";
  } catch {
    return false;
  }
}

/** Whether durations are printed to the console. */
export const isRecordingTimes = () => isStorageFlagOn("zrv-time-metrics");
