import { layerStack } from "@zorvy/design-system/core";
import { actionTable } from "../actions/ActionTable.ts";
import { documentFocus } from "./DocumentFocus.ts";
import { inputBlocker } from "./InputBlocker.ts";
import { keyNameOf } from "./keyNameOf.ts";
import { pasteEvents } from "./PasteEvents.ts";

/** Elements that handle keys themselves, including all developer tools. */
const FIELDS = "input:not([type=checkbox], [type=radio]), textarea, [contenteditable], [data-zorvy-devtools] *";
/** Elements in which no shortcut runs an action. */
const OWN_KEYS = "[data-own-keys], [data-own-keys] *";
/** Keys that buttons, lists and menus handle themselves, also with Ctrl. */
const KEYS_OF_CONTROLS = /(Enter|Space|Tab|Escape|Home|End|PageUp|PageDown|Arrow\w+)$/;
const COPYING_KEYS = /^Mod\+(KeyC|KeyX|Insert)$/;

/**
 * Runs actions by their shortcuts, until the signal is aborted. If several actions share a shortcut, the first enabled
 * one runs. Shortcuts with Ctrl also work while the focus is outside the document, except in fields and dialogs, and
 * their browser defaults are prevented.
 */
export function handleKeys(signal: AbortSignal): void {
  void pasteEvents.start();
  window.addEventListener("keydown", handleKey, { capture: true, signal });
  // Runs after the handlers of the field itself.
  const leaveField = ({ key, isComposing, defaultPrevented }: KeyboardEvent) => {
    if (key === "Escape" && !isComposing && !defaultPrevented && !inputBlocker.isActive) documentFocus.focus();
  };
  window.addEventListener("keydown", leaveField, { signal });
  // Browsers have one undo history for all fields. Without this, undo in an unchanged field would change another field
  // and focus it.
  const keepToField = (event: InputEvent) => {
    const isElsewhere = !(event.target as Element).contains(document.activeElement);
    if (/^history/.test(event.inputType) && isElsewhere) event.preventDefault();
  };
  window.addEventListener("beforeinput", keepToField, { capture: true, signal });
}

function handleKey(event: KeyboardEvent): void {
  const key = keyNameOf(event);
  if (!key || inputBlocker.isActive || (key === "Escape" && layerStack.takesEscape)) return;
  const isHeld = documentFocus.isInputHeld && event.isTrusted;
  if (isHeld && !actionTable.boundTo(key).some(({ needsNoDocument }) => needsNoDocument)) return;
  if (!documentFocus.hasFocus && document.activeElement?.matches(OWN_KEYS)) {
    // Prevents the browser from saving or printing the page itself.
    if (actionTable.boundTo(key).some(({ worksAnywhere }) => worksAnywhere === true)) event.preventDefault();
    return;
  }
  const isInField = !documentFocus.hasFocus && document.activeElement?.matches(FIELDS);
  const offered = actionTable.boundTo(key).filter(({ worksAnywhere }) => worksAnywhere === true || !isInField);
  const isForControls = KEYS_OF_CONTROLS.test(key);
  // A shortcut closes an open menu, whose entry must not receive the key.
  if (offered.length && !isForControls && !layerStack.hasModal && layerStack.finishMenu()) event.stopPropagation();
  const isInDocument = documentFocus.hasFocus;
  // The browser copies text that is selected in a comment or notice.
  if (!isInDocument && COPYING_KEYS.test(key) && !getSelection()!.isCollapsed) return;
  const isForDocument = isInDocument || (!isForControls && key.startsWith("Mod+"));
  const bound = offered.filter(({ worksAnywhere }) => isForDocument || worksAnywhere);
  const action = layerStack.hasModal
    ? undefined
    : // If the document is read-only, an edit is run as well, so that the user sees why nothing happens.
      (bound.find((action) => actionTable.isEnabled(action)) ?? bound.find((action) => actionTable.applies(action)));
  if (action && !isInDocument && !action.worksAnywhere) documentFocus.focus();
  const { repeat: isRepeated } = event;
  const run = () =>
    action && (action.repeats || !isRepeated) && actionTable.run(action, "Shortcut", undefined, { isRepeated });
  if (action?.pastes && event.isTrusted) {
    pasteEvents.runWithEvent(run);
    return;
  }
  // Prevents the browser from saving or zooming the page. During text editing, unused shortcuts are left to the
  // browser.
  if (action || (bound.length && key.startsWith("Mod+") && !(isInDocument && documentFocus.isEditingText)))
    event.preventDefault();
  run();
}
