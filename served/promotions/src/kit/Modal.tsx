import { ModalLayer } from "@zorvy/design-system";
import { type ComponentProps, type RefObject, useCallback, useRef, useState } from "react";
import { blockClass } from "./blockClass.ts";
import { Portal, type PortalProps } from "./Portal.tsx";
import { useFocusTrap, useRestoreFocus } from "./useFocusTrap.ts";
import { useZIndex } from "./useZIndex.ts";
import "./Modal.css";

interface ModalWindowProps extends ComponentProps<"div"> {
  /** Its name for a screen reader. */
  label: string;
  /** Escape was pressed, or the page behind it clicked. */
  onClose?(): void;
  scope?: PortalProps["scope"];
  contentVerticalAlign?: "top" | "middle" | "bottom";
  /** Puts it over the windows of lower levels, and of its own that were opened before it. */
  zIndexGroupLevel?: number;
  /** Whether the focus stays inside, and whether it goes there when the window opens; both unless said otherwise. */
  trapFocus?: boolean;
  autoFocus?: boolean;
  /** Gets the focus when it closes, in place of what had it before. */
  restoreFocusRef?: RefObject<HTMLElement | null>;
}

export interface ModalProps extends ModalWindowProps, Pick<PortalProps, "keepMounted"> {
  visible?: boolean | undefined;
}

/** A promotion in the middle of the window, over everything. Its look is that of what it holds. */
export function Modal({ visible = true, keepMounted, ...window }: ModalProps) {
  return (
    <Portal visible={visible} keepMounted={keepMounted} scope="inplace">
      <ModalWindow {...window} />
    </Portal>
  );
}

function ModalWindow(props: ModalWindowProps) {
  const {
    label,
    onClose,
    scope,
    contentVerticalAlign = "middle",
    zIndexGroupLevel,
    className,
    children,
    ...rest
  } = props;
  const { trapFocus = true, autoFocus = true, restoreFocusRef, style, ...root } = rest;
  // It is there later than its window.
  const [content, setContent] = useState<HTMLElement | null>(null);
  const zIndex = useZIndex(zIndexGroupLevel);
  useFocusTrap(content, trapFocus);
  useRestoreFocus(restoreFocusRef);
  const takeBox = useCallback(
    (box: HTMLElement | null) => {
      setContent(box);
      if (autoFocus) focusBox(box);
    },
    [autoFocus],
  );
  const names = blockClass("Modal", { visible: true, align: contentVerticalAlign }, className);
  const here = useRef<HTMLDivElement>(null);
  const container = scope === "inplace" ? here : (scope as RefObject<HTMLElement | null> | undefined);
  return (
    <>
      {scope === "inplace" && <div ref={here} />}
      <ModalLayer
        ref={takeBox}
        root={{ ...root, ...(container && { container }), className: names, style: { ...style, zIndex } }}
        backdropClass="Modal-Overlay"
        className="Modal-Content"
        aria-label={label}
        onClose={onClose}
        closeOnInteractOutside
      >
        {children}
      </ModalLayer>
    </>
  );
}

/** A button would be pressed by the next blank that the user types. */
function focusBox(box: HTMLElement | null): void {
  if (!box?.contains(document.activeElement)) box?.focus({ preventScroll: true });
}
