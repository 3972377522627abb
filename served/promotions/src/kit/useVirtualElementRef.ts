import { useState } from "react";

interface Sides {
  readonly top?: number;
  readonly left?: number;
  readonly right?: number;
  readonly bottom?: number;
}

/** Returns an anchor for a popup that represents a rectangle or point in the window instead of an element. */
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
