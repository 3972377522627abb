/** Distance in pixels from the press at which a drag begins. The pointer also moves a little during a click. */
const DRAG_THRESHOLD = 5;
/**
 * Speed of scrolling just beyond an edge, in pixels per second; the increase for each pixel further out; the maximum.
 */
const [EDGE_SPEED, SPEED_PER_PIXEL, MAX_SPEED] = [200, 6, 1200];

interface Distance {
  readonly x: number;
  readonly y: number;
}

/** The content that scrolls while a drag is at its edge or beyond. */
export interface DragScroller {
  /**
   * Returns the distance of the pointer from the nearest edges, in pixels: negative to the left and above, 0 inside.
   */
  distanceOutside(pointer: MouseEvent): Distance;
  /** Scrolls by whole pixels. `move` is called afterwards. */
  scrollBy(distance: Distance): void;
}

/** The callbacks and options of a drag with the main button. */
export interface Drag {
  /** The pointer has moved, or the content under it has scrolled. */
  move?(pointer: MouseEvent): void;
  /** The button was released without a drag. */
  click?(release: MouseEvent): void;
  /** The button was released after a drag. */
  drop?(release: MouseEvent): void;
  /**
   * Must hide the preview that `move` shows. Called when Escape, another button or the system has ended the drag, when
   * it has ended where it began, and while the pointer is outside `target`. `release` is given if the button was
   * released there.
   */
  cancel?(release?: MouseEvent): void;
  /** Whether the drag selects something, and so is dropped instead of cancelled if it ends where it began. */
  readonly isSelecting?: boolean;
  /** The element where moved content can be dropped. Drags that select or resize have none, and can end anywhere. */
  readonly target?: Element;
  readonly scroller?: DragScroller;
}

/**
 * Tracks the pointer from a "pointerdown" or "mousedown" event until its release, even outside the window. Returns a
 * controller that is aborted when the drag ends, before the callback for its end runs. Aborting it ends the drag
 * without a callback.
 */
export function trackPointerDrag(press: MouseEvent, drag: Drag): AbortController {
  const ended = new AbortController();
  const options = { signal: ended.signal, capture: true };
  const kind = press.type === "pointerdown" ? "pointer" : "mouse";
  const { target, scroller } = drag;
  let pointer = press;
  let isDragging = false;
  let hasScrolled = false;

  const isOutsideTarget = () =>
    target !== undefined && !target.contains(document.elementFromPoint(pointer.clientX, pointer.clientY));
  const move = () => (isOutsideTarget() ? drag.cancel?.() : drag.move?.(pointer));
  const moveAfterScroll = () => {
    hasScrolled = true;
    move();
  };
  const isAtStart = () => !hasScrolled && distanceBetween(press, pointer) < DRAG_THRESHOLD;
  const follow = (event: MouseEvent) => {
    pointer = event;
    const isBeginning = !isDragging && !isAtStart();
    isDragging ||= isBeginning;
    if (isDragging) move();
    if (isBeginning && scroller) scrollAtEdges(scroller, () => pointer, moveAfterScroll, ended.signal);
  };
  const cancel = () => {
    ended.abort();
    drag.cancel?.();
  };
  const listen = (type: string, handle: (event: MouseEvent) => void) => {
    const isSamePointer = (event: Event) =>
      (event as Partial<PointerEvent>).pointerId === (press as Partial<PointerEvent>).pointerId;
    window.addEventListener(type, (event) => isSamePointer(event) && handle(event as MouseEvent), options);
  };

  // A window that gets the focus also receives moves without a pressed button.
  listen(`${kind}move`, (event) => event.buttons & 1 && follow(event));
  listen(`${kind}up`, (event) => {
    if (event.buttons & 1) return;
    // The release may be at a new position without a "move" event before it.
    follow(event);
    ended.abort();
    if (!isDragging) drag.click?.(event);
    else if (isOutsideTarget()) drag.cancel?.(event);
    else if (isAtStart() && !drag.isSelecting) drag.cancel?.();
    else drag.drop?.(event);
  });
  listen("pointercancel", cancel);
  window.addEventListener("blur", cancel, { signal: ended.signal });
  window.addEventListener("scroll", () => isDragging && moveAfterScroll(), options);
  const stop = (event: Event) => {
    event.preventDefault();
    event.stopPropagation();
    cancel();
  };
  window.addEventListener("keydown", (event) => event.key === "Escape" && stop(event), options);
  // The right button. A long touch fires the same event.
  window.addEventListener("contextmenu", (event) => isDragging && stop(event), options);
  return ended;
}

function distanceBetween(from: MouseEvent, to: MouseEvent): number {
  return Math.hypot(to.clientX - from.clientX, to.clientY - from.clientY);
}

/** Scrolls before each frame by the time that has passed, so that the speed doesn't depend on the frame rate. */
function scrollAtEdges(
  { distanceOutside, scrollBy }: DragScroller,
  pointer: () => MouseEvent,
  onScroll: () => void,
  signal: AbortSignal,
): void {
  /** The fractions of pixels that are not scrolled yet. */
  const rest = { x: 0, y: 0 };
  const run = (now: number, before = now) => {
    if (signal.aborted) return;
    const outside = distanceOutside(pointer());
    const stepAlong = (axis: "x" | "y") => {
      const speed = Math.min(EDGE_SPEED + Math.abs(outside[axis]) * SPEED_PER_PIXEL, MAX_SPEED);
      const distance = outside[axis] && rest[axis] + (Math.sign(outside[axis]) * speed * (now - before)) / 1000;
      rest[axis] = distance % 1;
      return Math.trunc(distance);
    };
    const step = { x: stepAlong("x"), y: stepAlong("y") };
    if (step.x || step.y) {
      scrollBy(step);
      onScroll();
    }
    requestAnimationFrame((next) => run(next, now));
  };
  requestAnimationFrame((now) => run(now));
}
