import { isMacOS } from "../actions/shortcutOf.ts";

/**
 * Names a key with its modifiers, as actions are bound to it. Returns nothing for one that belongs to an input method,
 * or writes a character of a layout's third level.
 */
export function keyOf(event: KeyboardEvent): string | undefined {
  const { ctrlKey, metaKey, altKey, shiftKey, code, key } = event;
  if (event.isComposing || key === "Process" || event.getModifierState("AltGraph") || (ctrlKey && metaKey)) return;
  // The number pad has a second Enter, second digits and, without Num Lock, a second set of arrows.
  const place = code.startsWith("Numpad") && key.length > 1 ? key : code.replace(/^Numpad(?=\d$)/, "Digit");
  return `${ctrlKey || (isMacOS && metaKey) ? "Mod+" : ""}${altKey ? "Alt+" : ""}${shiftKey ? "Shift+" : ""}${place}`;
}

/** Whether a key may write a text, or begin one, unless an action is bound to it. */
export function mayWrite(event: KeyboardEvent): boolean {
  const { ctrlKey, metaKey, key } = event;
  return !keyOf(event) || /^(Dead|Shift|Control|Alt|Meta)$/.test(key) || (!ctrlKey && !metaKey && key.length === 1);
}
