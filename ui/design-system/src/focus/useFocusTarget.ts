import { useEffect, useState } from "react";

type FocusMap<Value> = (element: EventTarget | null, event: Event) => Value;

/**
 * Where the user is: the element that was pressed or has got the focus last, or what `map` makes of it. It is for what
 * follows the user through the window from outside, so it hears of that before anybody else.
 */
export function useFocusTarget(): EventTarget | null;
export function useFocusTarget<Value>(map: FocusMap<Value>): Value | null;
export function useFocusTarget(map: FocusMap<unknown> = (element) => element): unknown {
  const [found, setFound] = useState<unknown>(null);
  useEffect(() => {
    const ending = new AbortController();
    const follow = (event: Event) => {
      const element = event.type === "blur" ? (event as FocusEvent).relatedTarget : event.target;
      // What is found may be a function itself.
      setFound(() => map(element, event));
    };
    for (const name of ["pointerup", "focus", "blur"])
      window.addEventListener(name, follow, { capture: true, signal: ending.signal });
    return () => ending.abort();
  }, [map]);
  return found;
}
