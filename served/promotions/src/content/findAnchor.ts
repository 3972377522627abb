import type { Promo } from "../records/Promo.ts";

/** Returns the visible element of the page that a promotion points at, if there is one. */
export function findAnchor({ customAnchor, anchor }: Pick<Promo, "customAnchor" | "anchor">): Element | undefined {
  const selector = customAnchor || anchor;
  if (!selector) return undefined;
  try {
    return [...document.querySelectorAll(selector)].find((element) => element.checkVisibility());
  } catch {
    // It comes from outside, and may be no selector at all.
    return undefined;
  }
}
