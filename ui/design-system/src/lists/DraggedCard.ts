import { clamp, trackPointerDrag } from "@zorvy/utils";

/** Height of the zones at the edges of a scrolling list in which a dragged card scrolls it, in pixels. */
const EDGE = 32;

interface Box {
  readonly top: number;
  readonly end: number;
}

/** A card that is dragged within its list. The other cards make space for it. Escape cancels the drag. */
export class DraggedCard {
  readonly #card: HTMLElement;
  readonly #cards: readonly HTMLElement[];
  readonly #place: number;
  readonly #scroller: Element;
  readonly #firstScroll: number;
  readonly #ended: AbortController;
  #boxes: readonly Box[] | undefined;

  /** Begins with the press on the card. `drop` receives the new index, and must move the card synchronously. */
  constructor(card: HTMLElement, press: PointerEvent, drop: (place: number) => void) {
    this.#card = card;
    this.#cards = [...card.parentElement!.children] as HTMLElement[];
    this.#place = this.#cards.indexOf(card);
    this.#scroller = scrollerOf(card);
    this.#firstScroll = this.#scroller.scrollTop;

    const wayOf = ({ clientY }: MouseEvent) => clientY - press.clientY + this.#scroller.scrollTop - this.#firstScroll;
    this.#ended = trackPointerDrag(press, {
      move: (pointer) => {
        if (!this.#boxes) this.#lift(press.pointerId);
        this.#arrange(wayOf(pointer));
      },
      drop: (release) => this.#letGo(wayOf(release), drop),
      cancel: () => this.#layDown(),
      scroller: {
        distanceOutside: ({ clientY }) => {
          const { top, bottom } = this.#scroller.getBoundingClientRect();
          return { x: 0, y: clientY - clamp(clientY, top + EDGE, bottom - EDGE) };
        },
        scrollBy: ({ y }) => void (this.#scroller.scrollTop += y),
      },
    });
  }

  /** Cancels the drag. Does nothing after its end. */
  putBack(): void {
    if (this.#ended.signal.aborted) return;
    this.#ended.abort();
    this.#layDown();
  }

  #layDown(): void {
    for (const { style } of this.#cards) style.translate = "";
    delete this.#card.dataset.carried;
  }

  #lift(pointerId: number): void {
    this.#boxes = this.#cards.map(({ offsetTop: top, offsetHeight }) => ({ top, end: top + offsetHeight }));
    // Prevents a click on a button under the pointer.
    this.#card.setPointerCapture(pointerId);
    this.#card.dataset.carried = "true";
  }

  /** Moves the card by `way` and the others out of its way. Returns its new index. */
  #arrange(way: number): number {
    const boxes = this.#boxes!;
    const own = boxes[this.#place]!;
    const before = boxes[this.#place - 1];
    const room = before ? own.end - before.end : boxes[1]!.top - own.top;
    const shift = clamp(way, boxes[0]!.top - own.top, boxes.at(-1)!.end - own.end);
    let place = this.#place;
    for (const [index, { top, end }] of boxes.entries()) {
      if (index === this.#place) continue;
      const isAbove = index < this.#place;
      const middle = (top + end) / 2;
      const makesRoom = isAbove ? own.top + shift < middle : own.end + shift > middle;
      const direction = isAbove ? 1 : -1;
      if (makesRoom) place -= direction;
      this.#cards[index]!.style.translate = makesRoom ? `0 ${direction * room}px` : "";
    }
    this.#card.style.translate = `0 ${shift}px`;
    return place;
  }

  #letGo(way: number, drop: (place: number) => void): void {
    const place = this.#arrange(way);
    const { top } = this.#card.getBoundingClientRect();
    this.#layDown();
    if (place !== this.#place) drop(place);
    const rest = top - this.#card.getBoundingClientRect().top;
    this.#card.animate({ translate: [`0 ${rest}px`, "0"] }, { duration: 100, easing: "ease-out" });
  }
}

function scrollerOf(element: Element): Element {
  const parent = element.parentElement;
  if (!parent) return document.documentElement;
  return /auto|scroll/.test(getComputedStyle(parent).overflowY) ? parent : scrollerOf(parent);
}
