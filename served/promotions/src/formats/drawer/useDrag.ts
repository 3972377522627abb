import { type RefObject, useEffect, useEffectEvent } from "react";

export type DrawerDirection = "bottom" | "left" | "right";

/**
 * A drawer closes when it is released after being pulled by this part of its size, or at this speed in pixels per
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
  /** The scroll position of the contents when the touch started, or `undefined` if it started elsewhere. */
  readonly scrollTop: number | undefined;
  isScrolling: boolean;
}

interface DragHandlers {
  /** Called with the visible part of the drawer. */
  onPull(openPart: number): void;
  /** Called when the finger is lifted, or has pulled the drawer out of the window. */
  onRelease(isClosing: boolean): void;
}

/** Lets the user pull a drawer with one finger, unless the finger scrolls the contents or selects text. */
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
    /** Increases towards the edge from which the drawer opens. */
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
      // Two events at the same time would result in an infinite speed or `NaN`.
      drag.speed = (placeOf(touch) - drag.at) / (event.timeStamp - drag.time) || 0;
      drag.at = placeOf(touch);
      drag.time = event.timeStamp;
      if (drag.scrollTop !== undefined && content.current!.scrollTop > drag.scrollTop) drag.isScrolling = true;
      const distance = drag.at - drag.start;
      if (drag.isScrolling || distance <= 0) return;
      // Otherwise the browser would treat the gesture as scrolling, and send only a few more events.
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

/** Dragging in the focused field moves its caret. */
function isWriting(target: EventTarget): boolean {
  const focused = document.activeElement;
  return target === focused && focused instanceof HTMLElement && focused.matches("input, textarea, [contenteditable]");
}

function touchOf(event: TouchEvent, { finger }: Drag): Touch | undefined {
  return [...event.changedTouches].find(({ identifier }) => identifier === finger);
}
