import { useLayoutEffect, useRef, useState } from "react";

/**
 * Returns how many children of a row fit into it. If not all of them fit, `spare` pixels are reserved for a "more"
 * button. Children that don't fit must keep their place, but be invisible. `contents` must change whenever the children
 * do.
 */
export function useFittingCount(spare: number, contents: unknown) {
  const row = useRef<HTMLDivElement>(null);
  const [count, setCount] = useState(Infinity);
  // biome-ignore lint/correctness/useExhaustiveDependencies: Other contents are other elements to watch.
  useLayoutEffect(() => {
    const element = row.current!;
    const children = [...element.children];
    const measure = () => {
      const end = element.getBoundingClientRect().right + 0.5;
      const countUpTo = (limit: number) => children.filter((one) => one.getBoundingClientRect().right <= limit).length;
      setCount(countUpTo(end) === children.length ? Infinity : countUpTo(end - spare));
    };
    const sizes = new ResizeObserver(measure);
    for (const watched of [element, ...children]) sizes.observe(watched);
    measure();
    return () => sizes.disconnect();
  }, [spare, contents]);
  return { row, count };
}
