import { Activity, type ReactNode, type RefObject, useState } from "react";
import { createPortal } from "react-dom";

/** Where something is in the page: at its end, in an element, or where it stands itself. */
export type Scope = "inplace" | RefObject<Element | null>;

export interface PortalProps {
  visible: boolean;
  /**
   * Whether what has been shown once stays in the page, unseen and at rest, for the next time. It does unless this is
   * false.
   */
  keepMounted?: boolean | undefined;
  scope?: Scope | undefined;
  children: ReactNode;
}

/** Shows something in another place of the page. */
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
