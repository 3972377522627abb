import { documentFocus } from "@zorvy/editor-shared";

/**
 * Takes the keys for a text on the pages that can't be edited, as a field that is read-only would. The caret is elsewhere, and
 * gets them again after a click in its text, or with Escape.
 */
export function focusReadOnlyText(name: string): void {
  const field = document.createElement("textarea");
  Object.assign(field, { readOnly: true, ariaLabel: name, tabIndex: -1 });
  Object.assign(field.style, { position: "fixed", opacity: "0", pointerEvents: "none" });
  // It stays while the user is in another window.
  field.addEventListener("blur", () => document.activeElement === field || field.remove());
  documentFocus.pane!.append(field);
  field.focus({ preventScroll: true });
}
