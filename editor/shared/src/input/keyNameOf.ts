import { isMacOS } from "../actions/shortcutOf.ts";

/**
 * Returns a key with its modifiers in the format of `Action.keys`. Returns `undefined` for keys that are handled by an
 * input method or typed with AltGr.
 */
export function keyNameOf(event: KeyboardEvent): string | undefined {
  const { ctrlKey, metaKey, altKey, shiftKey, code, key } = event;
  if (event.isComposing || key === "Process" || event.getModifierState("AltGraph") || (ctrlKey && metaKey)) return;
  // The number pad has a second Enter, second digits and, without Num Lock, second arrow keys.
  const place = code.startsWith("Numpad") && key.length > 1 ? key : code.replace(/^Numpad(?=\d$)/, "Digit");
  return `${ctrlKey || (isMacOS && metaKey) ? "Mod+" : ""}${altKey ? "Alt+" : ""}${shiftKey ? "Shift+" : ""}${place}`;
}

/** Whether a key may insert text, or begin to, if no action uses it. */
export function canInsertCharacter(event: KeyboardEvent): boolean {
  const { ctrlKey, metaKey, key } = event;
  return !keyNameOf(event) || /^(Dead|Shift|Control|Alt|Meta)$/.test(key) || (!ctrlKey && !metaKey && key.length === 1);
}
