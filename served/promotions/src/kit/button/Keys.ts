/** The key codes that the kit uses. */
export const Keys = {
  BACKSPACE: 8,
  TAB: 9,
  ENTER: 13,
  CAPS_LOCK: 20,
  ESC: 27,
  SPACE: 32,
  PAGE_UP: 33,
  PAGE_DOWN: 34,
  END: 35,
  HOME: 36,
  LEFT: 37,
  UP: 38,
  RIGHT: 39,
  DOWN: 40,
  INSERT: 45,
  DELETE: 46,
} as const;

/** Whether a key code is in a list of names and codes. */
export function isKeyCode(code: number, keys: readonly (keyof typeof Keys | number)[]): boolean {
  return keys.some((key) => (typeof key === "string" ? Keys[key] : key) === code);
}
