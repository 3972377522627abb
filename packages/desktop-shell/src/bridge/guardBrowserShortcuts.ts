/** Keys that the browser would act on, pressed with Ctrl or Cmd: new windows, reloading, saving the page and the like. */
const BROWSER_KEYS = new Set("DEFGHJKLMNOPRSTU".split("").map((letter) => `Key${letter}`));
/** With Shift besides: its tools for developers, and its settings. */
const SHIFTED_KEYS = new Set(["KeyC", "KeyI", "Delete"]);
const FUNCTION_KEYS = new Set(["F1", "F3", "F5", "F6", "F7", "F12"]);

/**
 * Keeps the browser from acting where the page doesn't: no key or menu reloads an unsaved document or opens a browser
 * window, and no dropped file replaces it. What the page does with these events is its own affair.
 */
export default function guardBrowserShortcuts(): void {
  addEventListener("keydown", (event) => {
    if (isBrowserShortcut(event)) event.preventDefault();
  });
  addEventListener("contextmenu", refuseMenu);
  addEventListener("dragover", refuseFiles);
  addEventListener("drop", refuseFiles);
}

function isBrowserShortcut({ code, ctrlKey, metaKey, shiftKey }: KeyboardEvent): boolean {
  if (FUNCTION_KEYS.has(code) || (shiftKey && code === "Escape")) return true;
  return (ctrlKey || metaKey) && (BROWSER_KEYS.has(code) || (shiftKey && SHIFTED_KEYS.has(code)));
}

/** The browser's menu offers to reload the page, save in fields of text, where it offers the clipboard. */
function refuseMenu(event: MouseEvent): void {
  if (!(event.target instanceof Element && event.target.matches(":read-write"))) event.preventDefault();
}

function refuseFiles(event: DragEvent): void {
  if (event.defaultPrevented || !event.dataTransfer?.types.includes("Files")) return;
  event.dataTransfer.dropEffect = "none";
  event.preventDefault();
}
