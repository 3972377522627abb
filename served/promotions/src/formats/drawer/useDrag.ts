import { type RefObject, useEffect, useEffectEvent } from "react";

/** What closes a drawer when the finger leaves it: a pull of this part of its height, or one of this many pixels in a millisecond. */
const CLOSING_PART = 0.3;
const FLICK_SPEED = 0.1;

interface Drag {
  readonly finger: number;
  readonly start: number;
  y: number;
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

/** Lets one finger pull a drawer down by anything in an element, unless the finger scrolls the drawer's content. */
export function useDrag(
  area: HTMLElement | null,
  content: RefObject<HTMLElement | null>,
  handlers: DragHandlers,
): void {
  const pull = useEffectEvent(handlers.onPull);
  const release = useEffectEvent(handlers.onRelease);
  useEffect(() => {
    if (!area) return;
    const listeners = new AbortController();
    const { signal } = listeners;
    let drag: Drag | undefined;

    const begin = ({ changedTouches, timeStamp }: TouchEvent) => {
      const touch = changedTouches[0]!;
      if (drag || changedTouches.length > 1) return;
      const { scrollTop } = content.current!;
      const isInside = content.current!.contains(touch.target as Node);
      drag = {
        finger: touch.identifier,
        start: touch.clientY,
        y: touch.clientY,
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
      drag.speed = (touch.clientY - drag.y) / (event.timeStamp - drag.time) || 0;
      drag.y = touch.clientY;
      drag.time = event.timeStamp;
      if (drag.scrollTop !== undefined && content.current!.scrollTop > drag.scrollTop) drag.isScrolling = true;
      const distance = drag.y - drag.start;
      if (drag.isScrolling || distance <= 0) return;
      // Otherwise the browser takes it for scrolling, and tells of it only now and then.
      if (event.cancelable) event.preventDefault();
      const openPart = 1 - distance / content.current!.clientHeight;
      if (openPart > 0) return pull(openPart);
      drag = undefined;
      release(true);
    };

    const end = (event: TouchEvent) => {
      if (!drag || !touchOf(event, drag)) return;
      const { speed, y, start, isScrolling } = drag;
      drag = undefined;
      if (isScrolling) return;
      const isFlick = Math.abs(speed) >= FLICK_SPEED;
      release(isFlick ? speed > 0 : (y - start) / content.current!.clientHeight >= CLOSING_PART);
    };

    area.addEventListener("touchstart", begin, { signal, passive: true });
    area.addEventListener("touchmove", move, { signal, passive: false });
    area.addEventListener("touchend", end, { signal });
    area.addEventListener("touchcancel", end, { signal });
    return () => listeners.abort();
  }, [area, content]);
}

function touchOf(event: TouchEvent, { finger }: Drag): Touch | undefined {
  return [...event.changedTouches].find(({ identifier }) => identifier === finger);
}
