import { type ReactNode, type RefObject, useRef } from "react";
import type { Scope } from "./Portal.tsx";

/**
 * Returns the props that determine the container of a dialog, and an element to render at the position of the dialog.
 */
export function useContainer(
  scope: Scope | undefined,
): [root: { container?: RefObject<HTMLElement | null> }, mark: ReactNode] {
  const here = useRef<HTMLDivElement>(null);
  if (scope === "inplace") return [{ container: here }, <div key="here" ref={here} />];
  return [scope ? { container: scope as RefObject<HTMLElement | null> } : {}, null];
}
