import type { Promo } from "../records/Promo.ts";

/** Returns the visible element that a promotion points at, or `undefined` if there is none. */
export function findAnchor({ customAnchor, anchor }: Pick<Promo, "customAnchor" | "anchor">): Element | undefined {
  const selector = customAnchor || anchor;
  if (!selector) return undefined;
  try {
    return [...document.querySelectorAll(selector)].find((element) => element.checkVisibility());
  } catch {
    // The selector comes from the service and may be invalid.
    return undefined;
  }
}
