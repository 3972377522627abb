import { FloatingBox } from "@zorvy/design-system/floating";
import type { ReactNode } from "react";
import { blockClass } from "./blockClass.ts";
import type { PopupProps } from "./Popup.tsx";
import "./MessageBox.css";

export interface MessageBoxProps extends Omit<PopupProps, "children"> {
  /** A picture that fills it. */
  background?: ReactNode;
  children: ReactNode;
}

const MODIFIERS = { opaque: true, layout: "functional", size: "m", view: "default" };

/** A framed message whose tail points at an element. Its colour is `--custom-bg-color`, if that is set. */
export function MessageBox(props: MessageBoxProps) {
  const { visible, anchor, direction, onClose, background, className, children, ...box } = props;
  if (!visible) return null;
  return (
    <FloatingBox anchor={anchor} placement={direction} onClose={onClose} className="MessageBoxPopup">
      {(tailRef) => (
        <div {...box} className={blockClass("MessageBox", MODIFIERS, className)}>
          {background && <div className="MessageBox-Background">{background}</div>}
          <div className="MessageBox-Content">{children}</div>
          <svg ref={tailRef} className="MessageBox-Tail" viewBox="0 0 24 24" aria-hidden>
            <path d="M12 16c3 0 6 8 12 8H0c6 0 9-8 12-8z" />
          </svg>
        </div>
      )}
    </FloatingBox>
  );
}
