import { type CloseHandler, ModalLayer } from "@zorvy/design-system";
import { type ComponentProps, type RefObject, useCallback, useState } from "react";
import { blockClass } from "./blockClass.ts";
import { Portal, type PortalProps } from "./Portal.tsx";
import { useContainer } from "./useContainer.tsx";
import { useFocusTrap, useRestoreFocus } from "./useFocusTrap.ts";
import { useZIndex } from "./useZIndex.ts";
import "./Modal.css";

interface ModalWindowProps extends ComponentProps<"div"> {
  /** Its name for a screen reader. */
  label: string;
  /** Escape was pressed, or the page behind it clicked. */
  onClose?: CloseHandler | undefined;
  scope?: PortalProps["scope"];
  contentVerticalAlign?: "top" | "middle" | "bottom";
  /** Puts it over the windows of lower levels, and of its own that were opened before it. */
  zIndexGroupLevel?: number;
  /** Its place among them, where it has no level. */
  zIndex?: number;
  theme?: "normal";
  /** Whether it fades in, and whether the page can't be scrolled meanwhile; both unless said otherwise. */
  hasAnimation?: boolean;
  preventBodyScroll?: boolean;
  /** Whether the focus stays inside, and whether it goes there when the window opens; both unless said otherwise. */
  trapFocus?: boolean;
  autoFocus?: boolean;
  /** Whether the focus goes back when it closes; it does unless this is false. */
  restoreFocus?: boolean;
  /** Gets it then, in place of what had it before. */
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
    theme,
    hasAnimation = true,
    preventBodyScroll,
    className,
    children,
    ...rest
  } = props;
  const { trapFocus = true, autoFocus = true, restoreFocus = true, restoreFocusRef, style, ...others } = rest;
  const { zIndex: ownZIndex = style?.zIndex, ...root } = others;
  // It is there later than its window.
  const [content, setContent] = useState<HTMLElement | null>(null);
  const zIndex = useZIndex(zIndexGroupLevel) ?? ownZIndex;
  useFocusTrap(content, trapFocus);
  useRestoreFocus(restoreFocus ? restoreFocusRef : undefined);
  const takeBox = useCallback(
    (box: HTMLElement | null) => {
      setContent(box);
      if (autoFocus) focusBox(box);
    },
    [autoFocus],
  );
  const names = blockClass("Modal", { visible: true, hasAnimation, theme, align: contentVerticalAlign }, className);
  const [container, mark] = useContainer(scope);
  return (
    <>
      {mark}
      <ModalLayer
        ref={takeBox}
        root={{ ...root, ...container, className: names, style: { ...style, zIndex } }}
        backdropClass="Modal-Overlay"
        className="Modal-Content"
        aria-label={label}
        onClose={onClose}
        locksPage={preventBodyScroll}
        returnsFocus={restoreFocus}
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
