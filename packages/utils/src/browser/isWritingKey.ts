/** Whether somebody who writes without looking at the screen may press a key. Others are for what is on the screen. */
export function isWritingKey(event: KeyboardEvent): boolean {
  const isCommand = event.ctrlKey || event.metaKey || event.altKey;
  // A layout's third level writes characters.
  if (isCommand && !event.getModifierState("AltGraph")) return false;
  return !/^(Escape|Shift|Control|Alt|Meta|AltGraph)$/.test(event.key);
}
