import { documentFocus } from "@zorvy/editor-shared";

const MOVING_KEYS = /^(Arrow\w+|Home|End|PageUp|PageDown)$/;

/**
 * Takes the keys for a text on the pages that can't be edited, as a field that is read-only would. The caret is
 * elsewhere, and gets them again after a click in its text, or with Escape. A key that moves sets out from the text
 * that was clicked, once `goThere` has put the caret beside that.
 */
export function focusReadOnlyText(name: string, { goThere, leave }: { goThere: () => void; leave: () => void }): void {
  const field = document.createElement("textarea");
  Object.assign(field, { readOnly: true, ariaLabel: name, tabIndex: -1 });
  Object.assign(field.style, { position: "fixed", opacity: "0", pointerEvents: "none" });
  // It stays while the user is in another window.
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
