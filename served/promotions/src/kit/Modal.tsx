import { ModalLayer } from "@zorvy/design-system";
import type { ComponentProps } from "react";
import { blockClass } from "./blockClass.ts";
import "./Modal.css";

export interface ModalProps extends ComponentProps<"div"> {
  /** What is inside is mounted only while it is shown. */
  visible?: boolean | undefined;
  /** Its name for a screen reader. */
  label: string;
  /** Escape was pressed, or the page behind it clicked. */
  onClose?(): void;
}

/** A promotion in the middle of the window, over everything. Its look is that of what it holds. */
export function Modal({ visible = true, label, onClose, className, children, ...root }: ModalProps) {
  if (!visible) return null;
  return (
    <ModalLayer
      ref={focusBox}
      root={{ ...root, className: blockClass("Modal", { visible }, className) }}
      backdropClass="Modal-Overlay"
      className="Modal-Content"
      aria-label={label}
      onClose={onClose}
      closeOnInteractOutside
    >
      {children}
    </ModalLayer>
  );
}

/** A button would be pressed by the next blank that the user types. */
function focusBox(box: HTMLElement | null): void {
  if (!box?.contains(document.activeElement)) box?.focus({ preventScroll: true });
}
