import { ModalLayer } from "@zorvy/design-system";
import { type CSSProperties, type ReactNode, useEffect, useEffectEvent, useRef, useState } from "react";
import { blockClass } from "../../kit/blockClass.ts";
import { firstInteractiveElement } from "./firstInteractiveElement.ts";
import { type DrawerDirection, useDrag } from "./useDrag.ts";
import { type SpringOptions, useSpring } from "./useSpring.ts";
import "./Drawer.css";

interface SheetOptions {
  /** The user has pulled it away, touched the page behind it or pressed Escape. */
  onClose(): void;
  /** Its name for a screen reader. */
  label: string;
  /** The edge of the window from which it comes. */
  direction?: DrawerDirection;
  titleComponent?: ReactNode;
  /** How high it may be, or how wide if it comes from the side: a length of CSS. */
  maxSize?: string;
  /** Gives the focus to its first button or field when it is open. */
  autoFocus?: boolean;
  dragDisabled?: boolean;
  className?: string;
  children: ReactNode;
}

interface DrawerProps extends SheetOptions {
  isOpen: boolean;
  /** How it moves. With `dragImmediate` it keeps to the finger, and not as if on a spring. */
  animation?: Omit<SpringOptions, "start"> & { readonly dragImmediate?: boolean };
  /** It is open from the beginning, and doesn't come up. */
  initSpringDisabled?: boolean;
  onOpenEnd?(): void;
  /** It is gone after the user has closed it. */
  onCloseEnd?(): void;
}

/** A sheet that comes from an edge of the window, and that a finger pulls back there. */
export function Drawer(props: DrawerProps) {
  const { isOpen, animation = {}, initSpringDisabled = false, onOpenEnd, onCloseEnd, ...sheet } = props;
  const { dragImmediate, disabled, ...spring } = animation;
  const [pulledTo, setPulledTo] = useState(1);
  const openPart = useSpring(isOpen ? pulledTo : 0, {
    ...spring,
    disabled: disabled || (dragImmediate && pulledTo < 1),
    start: initSpringDisabled ? 1 : 0,
  });
  const isClosedByUser = useRef(false);
  const end = useEffectEvent(() => {
    if (openPart === 1) onOpenEnd?.();
    if (openPart !== 0 || !isClosedByUser.current) return;
    isClosedByUser.current = false;
    onCloseEnd?.();
  });
  const isAtRest = openPart === 0 || openPart === 1;
  useEffect(() => {
    if (isAtRest) end();
  }, [isAtRest]);

  if (!isOpen && !openPart) return null;
  const close = () => {
    isClosedByUser.current = true;
    sheet.onClose();
  };
  return <Sheet {...sheet} onClose={close} isOpen={isOpen} openPart={openPart} onPull={setPulledTo} />;
}

interface SheetProps extends SheetOptions {
  isOpen: boolean;
  openPart: number;
  onPull(openPart: number): void;
}

function Sheet(props: SheetProps) {
  const { isOpen, openPart, onPull, onClose, label, direction = "bottom", titleComponent, maxSize, ...others } = props;
  const { autoFocus = false, dragDisabled = false, className, children } = others;
  const [area, setArea] = useState<HTMLElement | null>(null);
  const content = useRef<HTMLDivElement>(null);
  useDrag(dragDisabled ? null : area, content, direction, {
    onPull: (openPart) => isOpen && onPull(openPart),
    onRelease(isClosing) {
      onPull(1);
      if (isOpen && isClosing) onClose();
    },
  });
  const isThere = isOpen && openPart === 1;
  useEffect(() => {
    if (autoFocus && isThere) firstInteractiveElement(content.current!)?.focus();
  }, [autoFocus, isThere]);
  return (
    <ModalLayer
      ref={focusBox}
      root={{
        ref: setArea,
        className: blockClass("Drawer", { visible: isOpen, direction, view: "default" }, className),
        style: { "--open-part": openPart } as CSSProperties,
      }}
      backdropClass="Drawer-Overlay"
      className="Drawer-Curtain"
      style={direction === "bottom" ? { maxHeight: maxSize } : { maxWidth: maxSize }}
      aria-label={label}
      onClose={isOpen ? onClose : undefined}
      closeOnInteractOutside
    >
      <div className="Drawer-Handle" />
      {titleComponent && <div className="Drawer-Title">{titleComponent}</div>}
      <div ref={content} className="Drawer-Content">
        {children}
      </div>
    </ModalLayer>
  );
}

/** No button: a key that the user meant for the page must press nothing. */
function focusBox(box: HTMLElement | null): void {
  box?.focus({ preventScroll: true });
}
