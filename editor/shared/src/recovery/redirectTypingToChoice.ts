import { layerStack } from "@zorvy/design-system/core";
import { currentTypedTextField } from "../controls/TypedTextField.tsx";
import { documentFocus } from "../input/DocumentFocus.ts";
import { fileRecoveryChoiceStore as store } from "./FileRecoveryChoiceStore.ts";

/**
 * Opens the dialog when the user types into a document that waits for the choice, and passes the text to it. Ends when
 * the signal is aborted.
 */
export function redirectTypingToChoice(signal: AbortSignal): void {
  const hear = (event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, isTrusted } = event;
    const isText = (key.length === 1 && !ctrlKey && !metaKey) || key === "Dead" || key === "Process";
    if (!isText || (documentFocus.isInputHeld && isTrusted)) return;
    const field = currentTypedTextField();
    // Space presses the button that the user has focused.
    if (field) return key === " " ? undefined : field.focus();
    // The text of the key is inserted into the element that has the focus after this event.
    if (documentFocus.hasFocus && !layerStack.hasModal && store.requestChoice()) event.stopImmediatePropagation();
  };
  window.addEventListener("keydown", hear, { capture: true, signal });
}
