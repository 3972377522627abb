import { type CloseHandler, ModalLayer } from "@zorvy/design-system";
import { type ComponentProps, type RefObject, useCallback, useState } from "react";
import { blockClass } from "./blockClass.ts";
import { Portal, type PortalProps } from "./Portal.tsx";
import { useContainer } from "./useContainer.tsx";
import { useFocusTrap, useRestoreFocus } from "./useFocusTrap.ts";
import { useZIndex } from "./useZIndex.ts";
import "./Modal.css";

interface ModalWindowProps extends ComponentProps<"div"> {
  /** The accessible name. */
  label: string;
  /** Called when the user presses Escape or clicks the backdrop. */
  onClose?: CloseHandler | undefined;
  scope?: PortalProps["scope"];
  contentVerticalAlign?: "top" | "middle" | "bottom";
  /** Modals with a higher level are on top. Within a level, the one that was opened last is on top. */
  zIndexGroupLevel?: number;
  /** Used if there is no `zIndexGroupLevel`. */
  zIndex?: number;
  theme?: "normal";
  /**
   * Whether the modal fades in, and whether the page can't be scrolled while it is open. Both are `true` by default.
   */
  hasAnimation?: boolean;
  preventBodyScroll?: boolean;
  /**
   * Whether the focus can't leave the modal, and whether the modal gets the focus when it opens. Both are `true` by
   * default.
   */
  trapFocus?: boolean;
  autoFocus?: boolean;
  /** Whether the focus returns to the previous element when the modal closes. The default is `true`. */
  restoreFocus?: boolean;
  /** The element that gets the focus instead of the previous one. */
  restoreFocusRef?: RefObject<HTMLElement | null>;
}

export interface ModalProps extends ModalWindowProps, Pick<PortalProps, "keepMounted"> {
  visible?: boolean | undefined;
}

/** A modal dialog in the middle of the window. It has no styles of its own. */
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
  // A state, because the content is mounted after the modal.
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

/** Focuses the box rather than a button, which the next space that the user types would press. */
function focusBox(box: HTMLElement | null): void {
  if (!box?.contains(document.activeElement)) box?.focus({ preventScroll: true });
}
