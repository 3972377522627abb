/** Whether the local storage has "true" under a key. */
export function isOn(key: string): boolean {
  try {
    return localStorage.getItem(key) === "true";
  } catch {
    return false;
  }
}
