import { useState } from "react";

interface Sides {
  readonly top?: number;
  readonly left?: number;
  readonly right?: number;
  readonly bottom?: number;
}

/** Returns what a popup can stand beside where there is no element: a rectangle or a point of the window. */
export function useVirtualElementRef(options: { rect?: Sides | undefined; contextElement?: Element | undefined }) {
  const [reference] = useState(() => {
    let sides: Sides = {};
    const current = {
      contextElement: undefined as Element | undefined,
      getBoundingClientRect() {
        const { top = 0, left = 0, right = left, bottom = top } = sides;
        return new DOMRect(left, top, right - left, bottom - top);
      },
    };
    const follow = ({ rect = {}, contextElement }: typeof options) => {
      sides = rect;
      current.contextElement = contextElement;
    };
    return { current, follow };
  });
  reference.follow(options);
  return reference;
}
