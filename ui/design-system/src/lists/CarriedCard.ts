import { clamp } from "@zorvy/utils";

/** A press that moves less is a click. In pixels, like the rest. */
const LEAST_WAY = 4;
/** How near to the edge of what scrolls the pointer moves it, and by how much in a frame at most. */
const [EDGE, FASTEST] = [32, 12];

interface Box {
  readonly top: number;
  readonly end: number;
}

/** A card that the pointer carries through its list, where the others make room. Escape puts it back. */
export class CarriedCard {
  readonly #card: HTMLElement;
  readonly #press: PointerEvent;
  readonly #cards: readonly HTMLElement[];
  readonly #place: number;
  readonly #scroller: Element;
  readonly #firstScroll: number;
  readonly #ended = new AbortController();
  #boxes: readonly Box[] | undefined;
  #pointerY: number;

  /** Begins with the press on the card. `drop` gets the place where it is let go, and moves it there at once. */
  constructor(card: HTMLElement, press: PointerEvent, drop: (place: number) => void) {
    this.#card = card;
    this.#press = press;
    this.#pointerY = press.clientY;
    this.#cards = [...card.parentElement!.children] as HTMLElement[];
    this.#place = this.#cards.indexOf(card);
    this.#scroller = scrollerOf(card);
    this.#firstScroll = this.#scroller.scrollTop;

    const options = { signal: this.#ended.signal, capture: true };
    const follow = ({ clientY }: PointerEvent) => {
      this.#pointerY = clientY;
      if (!this.#boxes && Math.abs(clientY - press.clientY) >= LEAST_WAY) this.#lift();
    };
    window.addEventListener("pointermove", follow, options);
    window.addEventListener("pointerup", () => this.#letGo(drop), options);
    window.addEventListener("pointercancel", () => this.putBack(), options);
    window.addEventListener("keydown", (event) => this.#handleKey(event), options);
  }

  /** Does nothing once the card lies. */
  putBack(): void {
    if (this.#ended.signal.aborted) return;
    this.#ended.abort();
    for (const { style } of this.#cards) style.translate = "";
    delete this.#card.dataset.carried;
  }

  #lift(): void {
    this.#boxes = this.#cards.map(({ offsetTop: top, offsetHeight }) => ({ top, end: top + offsetHeight }));
    // A button under the pointer then isn't clicked.
    this.#card.setPointerCapture(this.#press.pointerId);
    this.#card.dataset.carried = "true";
    this.#carry();
  }

  #carry(): void {
    if (this.#ended.signal.aborted) return;
    const { top, bottom } = this.#scroller.getBoundingClientRect();
    const [above, below] = [top + EDGE - this.#pointerY, this.#pointerY - bottom + EDGE];
    this.#scroller.scrollTop += clamp(below, 0, FASTEST) - clamp(above, 0, FASTEST);
    this.#arrange();
    requestAnimationFrame(() => this.#carry());
  }

  /** Lays the card under the pointer, and the others around it. Returns the place that it has among them. */
  #arrange(): number {
    const boxes = this.#boxes!;
    const own = boxes[this.#place]!;
    const before = boxes[this.#place - 1];
    const room = before ? own.end - before.end : boxes[1]!.top - own.top;
    const way = this.#pointerY - this.#press.clientY + this.#scroller.scrollTop - this.#firstScroll;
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

  #letGo(drop: (place: number) => void): void {
    const place = this.#boxes && this.#arrange();
    const { top } = this.#card.getBoundingClientRect();
    this.putBack();
    if (place === undefined) return;
    if (place !== this.#place) drop(place);
    const way = top - this.#card.getBoundingClientRect().top;
    this.#card.animate({ translate: [`0 ${way}px`, "0"] }, { duration: 100, easing: "ease-out" });
  }

  #handleKey(event: KeyboardEvent): void {
    if (event.key !== "Escape" || !this.#boxes) return;
    event.preventDefault();
    event.stopPropagation();
    this.putBack();
  }
}

function scrollerOf(element: Element): Element {
  const parent = element.parentElement;
  if (!parent) return document.documentElement;
  return /auto|scroll/.test(getComputedStyle(parent).overflowY) ? parent : scrollerOf(parent);
}
