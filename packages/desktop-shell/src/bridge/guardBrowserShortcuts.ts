/**
 * With Ctrl or Cmd, these keys edit a text or use the clipboard, and W closes the window. All others are the browser's:
 * they open windows, load the page again, save or print it, change its size and more.
 */
const FREE_KEYS = new Set([
  ..."acvwxyz ",
  ...["backspace", "delete", "insert", "enter", "home", "end"],
  ...["arrowleft", "arrowright", "arrowup", "arrowdown"],
]);
/** With Shift besides, these are the browser's too: its tools for developers, and the deletion of what pages store. */
const TAKEN_WITH_SHIFT = new Set(["a", "c", "delete"]);
const FUNCTION_KEYS = new Set(["F1", "F3", "F5", "F6", "F7", "F11", "F12"]);
/** With Alt they leave the page. */
const TRAVEL_KEYS = new Set(["ArrowLeft", "ArrowRight", "Home"]);
const MIDDLE_BUTTON = 1;

/**
 * Keeps the browser from acting where the page doesn't: nothing that the user does reloads an unsaved document, makes
 * all windows larger or opens one of the browser's. What the page does with these events is its own affair.
 */
export default function guardBrowserShortcuts(): void {
  // Comes before the page, which may keep an event to itself.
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
  // A layout's third level writes characters.
  if (event.getModifierState("AltGraph")) return false;
  // With this key the browser stops a page that is still loading, which would stay empty.
  if (code === "Escape" && document.readyState !== "complete") return true;
  if (FUNCTION_KEYS.has(code) || key.startsWith("Browser") || (shiftKey && code === "Escape")) return true;
  if (!ctrlKey && !metaKey) return altKey && TRAVEL_KEYS.has(key);
  const name = nameOf(event);
  return !FREE_KEYS.has(name) || (shiftKey && TAKEN_WITH_SHIFT.has(name));
}

/**
 * On Linux the middle button pastes at the caret, wherever the pointer is. The ones behind the right one leave the
 * page.
 */
function isBrowserClick({ button, target }: MouseEvent): boolean {
  return button > 2 || (button === MIDDLE_BUTTON && !isField(target));
}

/** The browser goes by the letter, and in a layout without Latin ones by the key's place. */
function nameOf({ code, key }: KeyboardEvent): string {
  return (/^[ -~]+$/.test(key) ? key : code.replace("Key", "")).toLowerCase();
}

/** Pictures and links would come along with the pointer, and be inserted where they are dropped. */
function isPartOfPage({ target }: DragEvent): boolean {
  return target instanceof Element && !target.closest("[draggable=true]") && !isField(target);
}

/** The browser's menu offers to reload the page, save in fields of text, where it offers the clipboard. */
function refuseMenu(event: MouseEvent): void {
  if (!isField(event.target)) event.preventDefault();
}

/** The browser would show a dropped file or link in place of the page. */
function refuseDrop(event: DragEvent): void {
  if (event.defaultPrevented || !event.dataTransfer) return;
  if (isField(event.target) && !event.dataTransfer.types.includes("Files")) return;
  event.dataTransfer.dropEffect = "none";
  event.preventDefault();
}

function isField(target: EventTarget | null): boolean {
  return target instanceof Element && target.matches(":read-write");
}
