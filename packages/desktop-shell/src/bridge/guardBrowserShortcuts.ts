/** Keys that the browser would act on, pressed with Ctrl or Cmd: new windows, reloading, saving the page and the like. */
const BROWSER_KEYS = new Set("DEFGHJKLMNOPRSTU".split("").map((letter) => `Key${letter}`));
const FUNCTION_KEYS = new Set(["F1", "F3", "F5", "F6", "F7", "F12"]);

/**
 * Keeps the browser from acting where the page doesn't: no key press reloads an unsaved document or opens a browser
 * window, and no dropped file replaces it. What the page does with these events is its own affair.
 */
export function guardBrowserShortcuts(): void {
  addEventListener("keydown", (event) => {
    const isShortcut = (event.ctrlKey || event.metaKey) && BROWSER_KEYS.has(event.code);
    if (isShortcut || FUNCTION_KEYS.has(event.code)) event.preventDefault();
  });
  addEventListener("dragover", refuseFiles);
  addEventListener("drop", refuseFiles);
}

function refuseFiles(event: DragEvent): void {
  if (event.defaultPrevented || !event.dataTransfer?.types.includes("Files")) return;
  event.dataTransfer.dropEffect = "none";
  event.preventDefault();
}
