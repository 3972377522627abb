/*
 * Draws a message box with a tail, an optional background and its content inside a `FloatingBox`,
 * which does the placing. The box hands its ref to the tail element.
 */
import { FloatingBox } from "@zorvy/design-system";
import type { ReactNode } from "react";
import { blockClass } from "./blockClass.ts";
import type { PopupProps } from "./Popup.tsx";
import "./MessageBox.css";

export interface MessageBoxProps extends Omit<PopupProps, "children"> {
  /** A picture that fills it. */
  background?: ReactNode;
  children: ReactNode;
}

/** A framed message whose tail points at an element. */
export function MessageBox(props: MessageBoxProps) {
  // What is named here goes to the floating box or has its own place. The rest lands on the inner
  // div, which also gets `className`. An offset of 0 is kept, and only a missing one becomes 4.
  const { visible, anchor, direction, mainOffset, crossOffset, onClose, background, className, children, ...box } =
    props;
  // Unmounts the content, so children lose their state when the box is hidden.
  if (!visible) return null;
  const modifiers = { opaque: true, layout: "functional", size: "m", view: "default" };
  return (
    <FloatingBox
      anchor={anchor}
      placement={direction}
      mainOffset={mainOffset ?? 4}
      crossOffset={crossOffset}
      onClose={onClose}
      className={blockClass("Popup2", { visible, view: "default" }, "MessageBoxPopup")}
    >
      {(tailRef) => (
        <div {...box} className={blockClass("MessageBox", modifiers, className)}>
          <div className="MessageBox-Tail" ref={tailRef as React.Ref<HTMLDivElement>} />
          {background && <div className="MessageBox-Background">{background}</div>}
          <div className="MessageBox-Content">{children}</div>
        </div>
      )}
    </FloatingBox>
  );
}
