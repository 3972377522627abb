import { TYPING_PAUSE_MS } from "@zorvy/constants";
import { TextArea } from "@zorvy/design-system";
import { layerStack } from "@zorvy/design-system/core";
import { observer } from "@zorvy/signals/react";
import type { KeyboardEvent as ReactKeyboardEvent } from "react";
import { documentFocus } from "../input/DocumentFocus.ts";
import { fileRecoveryChoiceStore as store } from "../recovery/FileRecoveryChoiceStore.ts";
import { t } from "./recoveryMessages.ts";

const UNSEEN = { position: "absolute", opacity: 0, pointerEvents: "none" } as const;

let field: HTMLTextAreaElement | null = null;
let typedAt = Number.NEGATIVE_INFINITY;

/** Keeps what the user types before choosing. It is only seen once there is something in it. */
export const TypedText = observer(() => (
  <div style={store.typed ? undefined : UNSEEN}>
    <TextArea
      ref={takeFocus}
      label={t("typed")}
      value={store.typed}
      onChange={(text) => {
        store.typed = text;
        typedAt = performance.now();
      }}
      onKeyDown={keepTab}
    />
  </div>
));

function takeFocus(element: HTMLTextAreaElement | null): void {
  field = element;
  element?.setSelectionRange(element.value.length, element.value.length);
  element?.focus();
}

/** In the midst of a text it belongs to that. */
function keepTab(event: ReactKeyboardEvent<HTMLTextAreaElement>): void {
  if (event.key !== "Tab" || event.shiftKey || performance.now() - typedAt > TYPING_PAUSE_MS) return;
  event.preventDefault();
  // The browser tells of it as of any other input.
  document.execCommand("insertText", false, "\t");
}

/** Leads what the user types into a document that waits for the choice to the question, until the signal aborts. */
export function askWhoTypes(signal: AbortSignal): void {
  const hear = (event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, isTrusted } = event;
    const isText = (key.length === 1 && !ctrlKey && !metaKey) || key === "Dead" || key === "Process";
    if (!isText || (documentFocus.isHeld && isTrusted)) return;
    // A blank presses the button that the user has gone on to.
    if (field) return key === " " ? undefined : field.focus();
    // The letter itself follows, and goes to whatever has the focus then.
    if (documentFocus.hasFocus && !layerStack.hasModal && store.requestChoice()) event.stopImmediatePropagation();
  };
  window.addEventListener("keydown", hear, { capture: true, signal });
}
