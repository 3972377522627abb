import { layerStack } from "@zorvy/design-system/core";
import { actionTable } from "../actions/ActionTable.ts";
import { documentFocus } from "./DocumentFocus.ts";
import { inputBlocker } from "./InputBlocker.ts";
import { keyOf } from "./keyOf.ts";
import { pasteEvents } from "./PasteEvents.ts";

/** What has keys of its own. All of the developers' tools do. */
const FIELDS = "input:not([type=checkbox], [type=radio]), textarea, [contenteditable], [data-zorvy-devtools] *";
/** Parts of the page in which no key runs an action. */
const OWN_KEYS = "[data-own-keys], [data-own-keys] *";
/** Buttons, lists and menus have a use for these, also with Ctrl. */
const KEYS_OF_CONTROLS = /(Enter|Space|Tab|Escape|Home|End|PageUp|PageDown|Arrow\w+)$/;
const COPYING_KEYS = /^Mod\+(KeyC|KeyX|Insert)$/;

/**
 * Lets keys run the actions that are bound to them, until the signal aborts. Of several for a key the first enabled one
 * runs. Those with Ctrl lead to the document from everywhere but fields and dialogs, and never let the browser act on
 * the page as a whole.
 */
export function handleKeys(signal: AbortSignal): void {
  void pasteEvents.start();
  window.addEventListener("keydown", handleKey, { capture: true, signal });
  // A field has the first word on Escape.
  const leaveField = ({ key, isComposing, defaultPrevented }: KeyboardEvent) => {
    if (key === "Escape" && !isComposing && !defaultPrevented && !inputBlocker.isActive) documentFocus.focus();
  };
  window.addEventListener("keydown", leaveField, { signal });
  // Browsers have one history for all fields of a page. A field that has nothing to undo would undo, and enter, another
  // one.
  const keepToField = (event: InputEvent) => {
    const isElsewhere = !(event.target as Element).contains(document.activeElement);
    if (/^history/.test(event.inputType) && isElsewhere) event.preventDefault();
  };
  window.addEventListener("beforeinput", keepToField, { capture: true, signal });
}

function handleKey(event: KeyboardEvent): void {
  const key = keyOf(event);
  if (!key || inputBlocker.isActive || (key === "Escape" && layerStack.takesEscape)) return;
  const isHeld = documentFocus.isHeld && event.isTrusted;
  if (isHeld && !actionTable.boundTo(key).some(({ needsNoDocument }) => needsNoDocument)) return;
  if (!documentFocus.hasFocus && document.activeElement?.matches(OWN_KEYS)) {
    // The browser would save or print the page itself.
    if (actionTable.boundTo(key).some(({ worksAnywhere }) => worksAnywhere === true)) event.preventDefault();
    return;
  }
  const isInField = !documentFocus.hasFocus && document.activeElement?.matches(FIELDS);
  const offered = actionTable.boundTo(key).filter(({ worksAnywhere }) => worksAnywhere === true || !isInField);
  const isForControls = KEYS_OF_CONTROLS.test(key);
  // The user has thought better of the menu. Its row would hear of the key, too.
  if (offered.length && !isForControls && !layerStack.hasModal && layerStack.finishMenu()) event.stopPropagation();
  const isInDocument = documentFocus.hasFocus;
  // What the user has selected in a comment or notice is the browser's to copy.
  if (!isInDocument && COPYING_KEYS.test(key) && !getSelection()!.isCollapsed) return;
  const isForDocument = isInDocument || (!isForControls && key.startsWith("Mod+"));
  const bound = offered.filter(({ worksAnywhere }) => isForDocument || worksAnywhere);
  const action = layerStack.hasModal
    ? undefined
    : // One that only a read-only document holds back is run too, so that the user learns why nothing happens.
      (bound.find((action) => actionTable.isEnabled(action)) ?? bound.find((action) => actionTable.applies(action)));
  if (action && !isInDocument && !action.worksAnywhere) documentFocus.focus();
  const { repeat: isRepeated } = event;
  const run = () =>
    action && (action.repeats || !isRepeated) && actionTable.run(action, "Shortcut", undefined, { isRepeated });
  if (action?.pastes && event.isTrusted) {
    pasteEvents.runWithEvent(run);
    return;
  }
  // The browser would save or zoom the page itself. In a text, it may have the keys that no action wants.
  if (action || (bound.length && key.startsWith("Mod+") && !(isInDocument && documentFocus.isText)))
    event.preventDefault();
  run();
}
