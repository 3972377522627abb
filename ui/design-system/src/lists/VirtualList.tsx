import { clamp, countLeading } from "@zorvy/utils";
import { type ReactNode, useLayoutEffect, useReducer, useRef, useState } from "react";
import "./lists.css";

/** Height of the rendered area above and below the visible one, in pixels. */
const OVERSCAN = 300;

export interface VirtualListProps<Item> {
  label: string;
  items: readonly Item[];
  keyOf(item: Item): string;
  /** The estimated height of items that weren't rendered yet, and the space between items, in pixels. */
  usualHeight: number;
  gap: number;
  /** The current item. It is scrolled into view when it changes, and always stays rendered. */
  currentKey?: string;
  children(item: Item): ReactNode;
}

/**
 * A list with any number of items of different heights. Only visible items are rendered. They keep their position when
 * others are added or removed.
 */
export function VirtualList<Item>({
  label,
  items,
  keyOf,
  usualHeight,
  gap,
  currentKey,
  children,
}: VirtualListProps<Item>) {
  const element = useRef<HTMLUListElement>(null);
  const [, renderAgain] = useReducer((count: number) => count + 1, 0);
  const [rows] = useState(() => new Rows());
  const [resizes] = useState(() => new ResizeObserver(renderAgain));
  rows.arrange(items, keyOf, usualHeight, gap, currentKey);

  useLayoutEffect(() => {
    if (rows.settle(element.current!)) renderAgain();
  });
  const [watch] = useState(() => (watched: HTMLElement | null) => {
    resizes.observe(watched!);
    return () => resizes.unobserve(watched!);
  });
  useLayoutEffect(() => watch(element.current!), [watch]);

  const shown = rows.shown();
  const { tops } = rows;
  return (
    <ul
      ref={element}
      className="tessel-virtual-list"
      aria-label={label}
      onScroll={({ currentTarget }) => {
        rows.scrolledTo(currentTarget.scrollTop);
        renderAgain();
      }}
    >
      {shown.map((index, place) => {
        const key = keyOf(items[index]!);
        const marginTop = tops[index]! - (place ? tops[shown[place - 1]! + 1]! - gap : 0);
        const marginBottom = place === shown.length - 1 ? tops.at(-1)! - tops[index + 1]! + gap : 0;
        return (
          <li
            key={key}
            ref={watch}
            data-key={key}
            style={{ marginTop, marginBottom }}
            aria-posinset={index + 1}
            aria-setsize={items.length}
          >
            {children(items[index]!)}
          </li>
        );
      })}
    </ul>
  );
}

/** The positions of a list's items, and the range of visible ones. */
class Rows {
  /** The top of each item, and the end of the last one. */
  tops: number[] = [];
  readonly #heights = new Map<string, number>();
  #items: readonly unknown[] | undefined;
  #keys: string[] = [];
  #current = -1;
  #currentKey: string | undefined;
  #isRevealing = false;
  #viewHeight = 0;
  /** The intended scroll position, and whether the element must still be scrolled there. */
  #scrollTop = 0;
  #hasMoved = false;

  arrange<Item>(
    items: readonly Item[],
    keyOf: (item: Item) => string,
    usualHeight: number,
    gap: number,
    currentKey?: string,
  ): void {
    if (items !== this.#items) {
      const [oldKeys, oldTops] = [this.#keys, this.tops];
      this.#items = items;
      this.#keys = items.map(keyOf);
      this.tops = [gap];
      for (const key of this.#keys) this.tops.push(this.tops.at(-1)! + (this.#heights.get(key) ?? usualHeight) + gap);
      // Keeps the first completely visible item in place.
      const first = countLeading(oldTops, (top) => top < this.#scrollTop);
      const index = this.#scrollTop ? this.#keys.indexOf(oldKeys[first]!) : -1;
      if (index >= 0) this.#scrollBy(this.tops[index]! - oldTops[first]!);
    }
    this.#isRevealing ||= currentKey !== this.#currentKey;
    this.#currentKey = currentKey;
    if (!currentKey) this.#current = -1;
    else if (this.#keys[this.#current] !== currentKey) this.#current = this.#keys.indexOf(currentKey);
    if (this.#isRevealing && this.#current >= 0 && this.#viewHeight) {
      const [top, end] = [this.tops[this.#current]! - gap, this.tops[this.#current + 1]!];
      this.#scrollBy(Math.min(top, Math.max(this.#scrollTop, end - this.#viewHeight)) - this.#scrollTop);
    }
    this.#scrollBy(clamp(this.#scrollTop, 0, Math.max(0, this.tops.at(-1)! - this.#viewHeight)) - this.#scrollTop);
  }

  /** Returns the indexes of the items to render. */
  shown(): number[] {
    const upTo = (place: number) => countLeading(this.tops, (top) => top <= place);
    const first = Math.max(0, upTo(this.#scrollTop - OVERSCAN) - 1);
    const end = Math.min(this.#keys.length, upTo(this.#scrollTop + this.#viewHeight + OVERSCAN));
    const indexes = Array.from({ length: Math.max(0, end - first) }, (_, index) => first + index);
    const current = this.#current;
    return current < 0 || indexes.includes(current)
      ? indexes
      : current < first
        ? [current, ...indexes]
        : [...indexes, current];
  }

  scrolledTo(scrollTop: number): void {
    this.#scrollTop = scrollTop;
  }

  /** Measures the rendered items and scrolls the element. Returns whether the list must be rendered again first. */
  settle(list: HTMLElement): boolean {
    let isStale = list.clientHeight !== this.#viewHeight;
    this.#viewHeight = list.clientHeight;
    for (const { dataset, offsetHeight } of list.children as Iterable<HTMLElement>) {
      if (this.#heights.get(dataset.key!) === offsetHeight) continue;
      this.#heights.set(dataset.key!, offsetHeight);
      this.#items = undefined;
      isStale = true;
    }
    if (isStale) return true;
    if (this.#hasMoved) list.scrollTop = this.#scrollTop;
    this.#hasMoved = false;
    this.#isRevealing = false;
    return false;
  }

  #scrollBy(distance: number): void {
    this.#scrollTop += distance;
    this.#hasMoved ||= distance !== 0;
  }
}
