import { measureScrollbarSize } from "@zorvy/utils";
import { type RefObject, useLayoutEffect } from "react";

/** The number of locks of each element, and its original style. */
const held = new Map<HTMLElement, { count: number; readonly paddingRight: string; readonly overflow: string }>();

/** Prevents scrolling of an element while `enabled`. The default is the page. Dialogs do this themselves. */
export function usePreventScroll(options: { enabled: boolean; containerRef?: RefObject<HTMLElement | null> }): void {
  const { enabled, containerRef } = options;
  useLayoutEffect(
    () => (enabled ? lockScroll(containerRef?.current ?? document.body) : undefined),
    [enabled, containerRef],
  );
}

/**
 * Prevents scrolling of an element without moving its contents, although its scroll bar disappears. Returns a function
 * that releases the lock.
 */
export function lockScroll(element: HTMLElement): () => void {
  const { style } = element;
  const lock = held.get(element) ?? { count: 0, paddingRight: style.paddingRight, overflow: style.overflow };
  if (!lock.count++) {
    held.set(element, lock);
    const bar = element.scrollHeight > element.clientHeight ? measureScrollbarSize().width : 0;
    style.paddingRight = `${Number.parseInt(getComputedStyle(element).paddingRight, 10) + bar}px`;
    style.overflow = "hidden";
  }
  return () => {
    if (--lock.count) return;
    held.delete(element);
    Object.assign(style, { paddingRight: lock.paddingRight, overflow: lock.overflow });
  };
}
