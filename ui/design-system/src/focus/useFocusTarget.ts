import { useEffect, useState } from "react";

type FocusMap<Value> = (element: EventTarget | null, event: Event) => Value;

/**
 * Returns the element that was last pressed or focused, or the result of `map` for it. For components that follow the
 * user through the window. Uses capturing listeners, so that it is notified first.
 */
export function useFocusTarget(): EventTarget | null;
export function useFocusTarget<Value>(map: FocusMap<Value>): Value | null;
export function useFocusTarget(map: FocusMap<unknown> = (element) => element): unknown {
  const [found, setFound] = useState<unknown>(null);
  useEffect(() => {
    const ending = new AbortController();
    const follow = (event: Event) => {
      const element = event.type === "blur" ? (event as FocusEvent).relatedTarget : event.target;
      // `setFound` would call a function, so it is wrapped.
      setFound(() => map(element, event));
    };
    for (const name of ["pointerup", "focus", "blur"])
      window.addEventListener(name, follow, { capture: true, signal: ending.signal });
    return () => ending.abort();
  }, [map]);
  return found;
}
