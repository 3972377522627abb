import { documentFocus } from "@zorvy/editor-shared";

const MOVING_KEYS = /^(Arrow\w+|Home|End|PageUp|PageDown)$/;

/**
 * Moves the focus to read-only text on the pages, so that typing doesn't change the text at the caret. A click in
 * editable text or Escape ends this. So does a key that moves the caret, after `goThere` has set the caret next to the
 * read-only text.
 */
export function focusReadOnlyText(name: string, { goThere, leave }: { goThere: () => void; leave: () => void }): void {
  const field = document.createElement("textarea");
  Object.assign(field, { readOnly: true, ariaLabel: name, tabIndex: -1 });
  Object.assign(field.style, { position: "fixed", opacity: "0", pointerEvents: "none" });
  // The field also loses the focus when the user switches to another window, but then it must stay.
  field.addEventListener("blur", () => {
    if (document.activeElement === field) return;
    field.remove();
    leave();
  });
  field.addEventListener("keydown", (event) => {
    if (event.defaultPrevented || !MOVING_KEYS.test(event.key)) return;
    event.preventDefault();
    goThere();
    documentFocus.focus();
    document.activeElement!.dispatchEvent(new KeyboardEvent("keydown", event));
  });
  documentFocus.pane!.append(field);
  field.focus({ preventScroll: true });
}
