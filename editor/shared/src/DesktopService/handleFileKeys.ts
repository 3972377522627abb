import { desktopActions } from "./DesktopActions.ts";

/** What each key does together with Ctrl, or with Command on a Mac. Keys are told by their place, whatever the language. */
const actions: Readonly<Record<string, () => void>> = {
  KeyO: () => desktopActions.openFile(),
  KeyS: () => desktopActions.save(),
  "Shift+KeyS": () => desktopActions.saveAs(),
};

/** Lets the usual keys open and save files. Returns the function that ends it. */
export function handleFileKeys(): () => void {
  const listener = (event: KeyboardEvent) => {
    const action = actions[`${event.shiftKey ? "Shift+" : ""}${event.code}`];
    if (event.ctrlKey === event.metaKey || event.altKey || !action) return;
    // The browser would save the page itself.
    event.preventDefault();
    if (!event.repeat) action();
  };
  window.addEventListener("keydown", listener, { capture: true });
  return () => window.removeEventListener("keydown", listener, { capture: true });
}
