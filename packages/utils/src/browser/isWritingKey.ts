/**
 * Whether a key is one that users press while they write without looking at the screen. Other keys are for what is on
 * the screen.
 */
export function isWritingKey(event: KeyboardEvent): boolean {
  const isCommand = event.ctrlKey || event.metaKey || event.altKey;
  // A layout's third level writes characters.
  if (isCommand && !event.getModifierState("AltGraph")) return false;
  return !/^(Escape|Shift|Control|Alt|Meta|AltGraph)$/.test(event.key);
}
