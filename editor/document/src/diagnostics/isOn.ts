/** Whether the local storage has "true" under a key. */
export function isOn(key: string): boolean {
  try {
    return localStorage.getItem(key) === "true";
  } catch {
    return false;
  }
}

/** Whether the console tells how long things take. */
export const recordsTimes = () => isOn("zrv-time-metrics");
