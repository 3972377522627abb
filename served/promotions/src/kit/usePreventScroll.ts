import { measureScrollbarSize } from "@zorvy/utils";
import { type RefObject, useLayoutEffect } from "react";

/** How many hold an element, and its own style from before. */
const held = new Map<HTMLElement, { count: number; readonly paddingRight: string; readonly overflow: string }>();

/**
 * Keeps an element from being scrolled while this is enabled: the page, unless it is another one. Dialogs do so
 * themselves.
 */
export function usePreventScroll(options: { enabled: boolean; containerRef?: RefObject<HTMLElement | null> }): void {
  const { enabled, containerRef } = options;
  useLayoutEffect(
    () => (enabled ? lockScroll(containerRef?.current ?? document.body) : undefined),
    [enabled, containerRef],
  );
}

/** Returns the function that lets go of it. What it holds stays where it is, although its scroll bar goes. */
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
