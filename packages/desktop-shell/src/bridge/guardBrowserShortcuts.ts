/**
 * With Ctrl or Cmd, these keys edit text, use the clipboard or close the window. All others trigger commands of the
 * browser, such as opening windows, reloading, saving, printing or zooming.
 */
const FREE_KEYS = new Set([
  ..."acvwxyz ",
  ...["backspace", "delete", "insert", "enter", "home", "end"],
  ...["arrowleft", "arrowright", "arrowup", "arrowdown"],
]);
/**
 * With Shift as well, these trigger commands of the browser, too: opening its developer tools, or deleting stored data.
 */
const TAKEN_WITH_SHIFT = new Set(["a", "c", "delete"]);
const FUNCTION_KEYS = new Set(["F1", "F3", "F5", "F6", "F7", "F11", "F12"]);
/** With Alt, these navigate to another page. */
const TRAVEL_KEYS = new Set(["ArrowLeft", "ArrowRight", "Home"]);
const MIDDLE_BUTTON = 1;

/**
 * Blocks the browser's own commands: no user input can reload an unsaved document, zoom all windows or open a browser
 * window. The page itself still receives all these events.
 */
export default function guardBrowserShortcuts(): void {
  // Runs before the page's own listeners, which may stop the propagation of an event.
  const refuse = <Name extends keyof WindowEventMap>(name: Name, isTaken: (event: WindowEventMap[Name]) => boolean) =>
    addEventListener(name, (event) => isTaken(event) && event.preventDefault(), { capture: true, passive: false });
  refuse("keydown", isBrowserShortcut);
  refuse("wheel", ({ ctrlKey, metaKey }) => ctrlKey || metaKey);
  refuse("mouseup", isBrowserClick);
  refuse("dragstart", isPartOfPage);
  addEventListener("contextmenu", refuseMenu);
  addEventListener("dragover", refuseDrop);
  addEventListener("drop", refuseDrop);
}

function isBrowserShortcut(event: KeyboardEvent): boolean {
  const { code, key, ctrlKey, metaKey, altKey, shiftKey } = event;
  // AltGr types characters.
  if (event.getModifierState("AltGraph")) return false;
  // With this key, the browser would stop loading the page, which would stay empty.
  if (code === "Escape" && document.readyState !== "complete") return true;
  if (FUNCTION_KEYS.has(code) || key.startsWith("Browser") || (shiftKey && code === "Escape")) return true;
  if (!ctrlKey && !metaKey) return altKey && TRAVEL_KEYS.has(key);
  const name = nameOf(event);
  return !FREE_KEYS.has(name) || (shiftKey && TAKEN_WITH_SHIFT.has(name));
}

/**
 * On Linux, the middle button pastes at the caret, wherever the pointer is. The buttons after the right one navigate.
 */
function isBrowserClick({ button, target }: MouseEvent): boolean {
  return button > 2 || (button === MIDDLE_BUTTON && !isField(target));
}

/**
 * Like the browser, uses the typed character or, in a keyboard layout without Latin letters, the position of the key.
 */
function nameOf({ code, key }: KeyboardEvent): string {
  return (/^[ -~]+$/.test(key) ? key : code.replace("Key", "")).toLowerCase();
}

/** Pictures and links could be dragged, and would be inserted where they are dropped. */
function isPartOfPage({ target }: DragEvent): boolean {
  return target instanceof Element && !target.closest("[draggable=true]") && !isField(target);
}

/** The browser's context menu offers to reload the page. In text fields, it offers the clipboard, so it stays there. */
function refuseMenu(event: MouseEvent): void {
  if (!isField(event.target)) event.preventDefault();
}

/** The browser would replace the page with a dropped file or link. */
function refuseDrop(event: DragEvent): void {
  if (event.defaultPrevented || !event.dataTransfer) return;
  if (isField(event.target) && !event.dataTransfer.types.includes("Files")) return;
  event.dataTransfer.dropEffect = "none";
  event.preventDefault();
}

function isField(target: EventTarget | null): boolean {
  return target instanceof Element && target.matches(":read-write");
}
