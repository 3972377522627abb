/**
 * What keys do together with Ctrl, or with Command on a Mac. Keys are told by their place, whatever the language:
 * "KeyS", "Shift+KeyS". Several that do the same stand in one name, with blanks between them.
 */
export type KeyActions = Readonly<Record<string, () => void>>;

/** Lets keys work anywhere in the page; one that is held down works once, unless it may `repeat`. */
export function handleKeys(actions: KeyActions, { repeat = false } = {}): void {
  const listener = (event: KeyboardEvent) => {
    if (event.ctrlKey === event.metaKey || event.altKey) return;
    const key = `${event.shiftKey ? "Shift+" : ""}${event.code}`;
    const action = Object.entries(actions).find(([keys]) => keys.split(" ").includes(key))?.[1];
    if (!action) return;
    // The browser would save or zoom the page itself.
    event.preventDefault();
    if (repeat || !event.repeat) action();
  };
  window.addEventListener("keydown", listener, { capture: true });
}
