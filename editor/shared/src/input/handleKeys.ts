import { layerStack } from "@zorvy/design-system/core";
import { actionTable } from "../actions/ActionTable.ts";
import { documentFocus } from "./DocumentFocus.ts";
import { inputBlocker } from "./InputBlocker.ts";
import { pasteEvents } from "./PasteEvents.ts";

const FIELDS = "input, textarea, [contenteditable]";

/** Lets keys run the actions that are bound to them, until the signal aborts. Of several for a key the first enabled one runs. */
export function handleKeys(signal: AbortSignal): void {
  void pasteEvents.start();
  window.addEventListener("keydown", handleKey, { capture: true, signal });
  // A field has the first word on Escape.
  const leaveField = ({ key, isComposing, defaultPrevented }: KeyboardEvent) => {
    if (key === "Escape" && !isComposing && !defaultPrevented && !inputBlocker.isActive) documentFocus.focus();
  };
  window.addEventListener("keydown", leaveField, { signal });
}

function handleKey(event: KeyboardEvent): void {
  const key = keyOf(event);
  if (!key || inputBlocker.isActive || (key === "Escape" && !layerStack.isEmpty)) return;
  const isHeld = documentFocus.isHeld && event.isTrusted;
  if (isHeld && !actionTable.boundTo(key).some(({ needsNoDocument }) => needsNoDocument)) return;
  const isInDocument = documentFocus.hasFocus;
  const isInField = document.activeElement?.matches(FIELDS) ?? false;
  const bound = actionTable
    .boundTo(key)
    .filter(({ worksAnywhere }) => isInDocument || (worksAnywhere === "outsideFields" ? !isInField : worksAnywhere));
  const action = layerStack.hasModal
    ? undefined
    : // One that only a read-only document holds back is run too, so that the user learns why nothing happens.
      (bound.find((action) => actionTable.isEnabled(action)) ?? bound.find((action) => actionTable.applies(action)));
  const run = () => action && (action.repeats || !event.repeat) && actionTable.run(action, "Shortcut");
  if (action?.pastes && event.isTrusted && !pasteEvents.mayRead) {
    pasteEvents.runWithEvent(run);
    return;
  }
  // The browser would save or zoom the page itself. In a text, it may have the keys that no action wants.
  if (action || (bound.length && key.startsWith("Mod+") && !documentFocus.isText)) event.preventDefault();
  run();
}

/**
 * Names a key with its modifiers, as actions are bound to it. Returns nothing for one that belongs to an input method, or writes
 * a character of a layout's third level.
 */
export function keyOf(event: KeyboardEvent): string | undefined {
  const { ctrlKey, metaKey, altKey, shiftKey, code, key } = event;
  if (event.isComposing || key === "Process" || event.getModifierState("AltGraph") || (ctrlKey && metaKey)) return;
  // The number pad has a second Enter and, without Num Lock, a second set of arrows.
  const place = code.startsWith("Numpad") && key.length > 1 ? key : code;
  return `${ctrlKey || metaKey ? "Mod+" : ""}${altKey ? "Alt+" : ""}${shiftKey ? "Shift+" : ""}${place}`;
}
