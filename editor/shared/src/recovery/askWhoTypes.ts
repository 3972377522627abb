import { layerStack } from "@zorvy/design-system/core";
import { keptTextField } from "../controls/KeptText.tsx";
import { documentFocus } from "../input/DocumentFocus.ts";
import { fileRecoveryChoiceStore as store } from "./FileRecoveryChoiceStore.ts";

/** Leads what the user types into a document that waits for the choice to the question, until the signal aborts. */
export function askWhoTypes(signal: AbortSignal): void {
  const hear = (event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, isTrusted } = event;
    const isText = (key.length === 1 && !ctrlKey && !metaKey) || key === "Dead" || key === "Process";
    if (!isText || (documentFocus.isHeld && isTrusted)) return;
    const field = keptTextField();
    // A blank presses the button that the user has gone on to.
    if (field) return key === " " ? undefined : field.focus();
    // The letter itself follows, and goes to whatever has the focus then.
    if (documentFocus.hasFocus && !layerStack.hasModal && store.requestChoice()) event.stopImmediatePropagation();
  };
  window.addEventListener("keydown", hear, { capture: true, signal });
}
