import { type ReactNode, type RefObject, useRef } from "react";
import type { Scope } from "./Portal.tsx";

/** Says where a dialog goes, as the properties of its root, and what has to stand where the dialog itself does. */
export function useContainer(
  scope: Scope | undefined,
): [root: { container?: RefObject<HTMLElement | null> }, mark: ReactNode] {
  const here = useRef<HTMLDivElement>(null);
  if (scope === "inplace") return [{ container: here }, <div key="here" ref={here} />];
  return [scope ? { container: scope as RefObject<HTMLElement | null> } : {}, null];
}
