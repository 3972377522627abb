import { type RefObject, useEffect, useEffectEvent } from "react";

export type DrawerDirection = "bottom" | "left" | "right";

/**
 * What closes a drawer when the finger leaves it: a pull of this part of its size, or one of this many pixels in a
 * millisecond.
 */
const CLOSING_PART = 0.3;
const FLICK_SPEED = 0.1;

interface Drag {
  readonly finger: number;
  readonly start: number;
  at: number;
  time: number;
  speed: number;
  /** The content as it stood when it was touched; none when the finger is elsewhere, where nothing scrolls. */
  readonly scrollTop: number | undefined;
  isScrolling: boolean;
}

interface DragHandlers {
  /** How much of the drawer is left to see. */
  onPull(openPart: number): void;
  /** The finger is gone, or has pulled it out of the window. */
  onRelease(isClosing: boolean): void;
}

/**
 * Lets one finger pull a drawer back by anything in an element, unless the finger scrolls the drawer's content or marks
 * text.
 */
export function useDrag(
  area: HTMLElement | null,
  content: RefObject<HTMLElement | null>,
  direction: DrawerDirection,
  handlers: DragHandlers,
): void {
  const pull = useEffectEvent(handlers.onPull);
  const release = useEffectEvent(handlers.onRelease);
  useEffect(() => {
    if (!area) return;
    const listeners = new AbortController();
    const { signal } = listeners;
    let drag: Drag | undefined;
    const isFromBelow = direction === "bottom";
    /** Grows towards the edge from which it came. */
    const placeOf = ({ clientX, clientY }: Touch) =>
      isFromBelow ? clientY : direction === "left" ? -clientX : clientX;
    const size = () => (isFromBelow ? content.current!.clientHeight : content.current!.clientWidth);

    const begin = ({ changedTouches, timeStamp }: TouchEvent) => {
      const touch = changedTouches[0]!;
      if (drag || changedTouches.length > 1 || isWriting(touch.target)) return;
      const { scrollTop } = content.current!;
      const isInside = content.current!.contains(touch.target as Node);
      drag = {
        finger: touch.identifier,
        start: placeOf(touch),
        at: placeOf(touch),
        time: timeStamp,
        speed: 0,
        scrollTop: isInside ? scrollTop : undefined,
        isScrolling: isInside && scrollTop > 0,
      };
    };

    const move = (event: TouchEvent) => {
      const touch = drag && touchOf(event, drag);
      if (!drag || !touch) return;
      // Two events of one moment make a speed without end, or none at all.
      drag.speed = (placeOf(touch) - drag.at) / (event.timeStamp - drag.time) || 0;
      drag.at = placeOf(touch);
      drag.time = event.timeStamp;
      if (drag.scrollTop !== undefined && content.current!.scrollTop > drag.scrollTop) drag.isScrolling = true;
      const distance = drag.at - drag.start;
      if (drag.isScrolling || distance <= 0) return;
      // Otherwise the browser takes it for scrolling, and tells of it only now and then.
      if (event.cancelable) event.preventDefault();
      const openPart = 1 - distance / size();
      if (openPart > 0) return pull(openPart);
      drag = undefined;
      release(true);
    };

    const end = (event: TouchEvent) => {
      if (!drag || !touchOf(event, drag)) return;
      const { speed, at, start, isScrolling } = drag;
      drag = undefined;
      if (isScrolling) return;
      const isFlick = Math.abs(speed) >= FLICK_SPEED;
      release(isFlick ? speed > 0 : (at - start) / size() >= CLOSING_PART);
    };

    area.addEventListener("touchstart", begin, { signal, passive: true });
    area.addEventListener("touchmove", move, { signal, passive: false });
    area.addEventListener("touchend", end, { signal });
    area.addEventListener("touchcancel", end, { signal });
    return () => listeners.abort();
  }, [area, content, direction]);
}

/** A touch of the field that has the focus moves its caret. */
function isWriting(target: EventTarget): boolean {
  const focused = document.activeElement;
  return target === focused && focused instanceof HTMLElement && focused.matches("input, textarea, [contenteditable]");
}

function touchOf(event: TouchEvent, { finger }: Drag): Touch | undefined {
  return [...event.changedTouches].find(({ identifier }) => identifier === finger);
}
