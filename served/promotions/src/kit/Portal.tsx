import { Activity, type ReactNode, type RefObject, useState } from "react";
import { createPortal } from "react-dom";

/**
 * Where an element is rendered: in its parent ("inplace"), in another element, or by default at the end of the body.
 */
export type Scope = "inplace" | RefObject<Element | null>;

export interface PortalProps {
  visible: boolean;
  /** Whether the children stay mounted while they are hidden. The default is `true`. */
  keepMounted?: boolean | undefined;
  scope?: Scope | undefined;
  children: ReactNode;
}

/** Renders its children at another position in the page. */
export function Portal({ visible, keepMounted = true, scope, children }: PortalProps) {
  const [wasShown, setShown] = useState(visible);
  if (visible && !wasShown) setShown(true);
  if (!visible && !(keepMounted && wasShown)) return null;
  return (
    <Activity mode={visible ? "visible" : "hidden"}>
      {scope === "inplace" ? children : createPortal(children, scope?.current ?? document.body)}
    </Activity>
  );
}
