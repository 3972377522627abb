/** Whether a key of the local storage has the value "true". */
export function isOn(key: string): boolean {
  try {
    return localStorage.getItem(key) === "true";
  } catch {
    return false;
  }
}

/** Whether durations are printed to the console. */
export const recordsTimes = () => isOn("zrv-time-metrics");
