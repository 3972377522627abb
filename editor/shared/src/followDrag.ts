/** What a drag does. Points are those of the window. */
export interface DragHandlers {
  move(point: { x: number; y: number }): void;
  /** The button is let go. Not when a key, or the system, breaks the drag off. */
  drop(point: { x: number; y: number }): void;
  /** However it ends, and before `drop`. */
  end(): void;
}

/** Follows the pointer from a press of its main button. It keeps its shape meanwhile, and what it was on may go. */
export function followDrag(down: PointerEvent, { move, drop, end }: DragHandlers): void {
  if (down.button !== 0) return;
  const ended = new AbortController();
  const options = { signal: ended.signal, capture: true };
  const root = document.documentElement;
  root.style.cursor = getComputedStyle(down.target as Element).cursor;
  root.setPointerCapture(down.pointerId);
  const finish = () => {
    ended.abort();
    root.style.cursor = "";
    end();
  };
  const release = (up: PointerEvent) => {
    finish();
    drop(up);
  };
  // A key may change what is being dragged.
  const breakOff = ({ key }: KeyboardEvent) => /^(Shift|Control|Alt|Meta)$/.test(key) || finish();
  window.addEventListener("pointermove", move, options);
  window.addEventListener("pointerup", release, options);
  window.addEventListener("pointercancel", finish, options);
  window.addEventListener("keydown", breakOff, options);
  move(down);
}
