import { ModalLayer } from "@zorvy/design-system";
import {
  type ComponentType,
  type CSSProperties,
  type ReactNode,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from "react";
import { blockClass } from "../../kit/blockClass.ts";
import { Portal, type PortalProps, type Scope } from "../../kit/Portal.tsx";
import { Registry } from "../../kit/registry/Registry.ts";
import { useRegistry, withRegistry } from "../../kit/registry/withRegistry.ts";
import { useContainer } from "../../kit/useContainer.tsx";
import { findFirstInteractiveElement } from "./findFirstInteractiveElement.ts";
import { type DrawerDirection, useDrag } from "./useDrag.ts";
import { type SpringOptions, useSpring } from "./useSpring.ts";
import "./Drawer.css";

interface SheetOptions {
  /** Called when the user has pulled the drawer out of the window or touched the backdrop. */
  onClose(): void;
  /** The accessible name. */
  label: string;
  /** The edge of the window from which the drawer opens. */
  direction?: DrawerDirection;
  titleComponent?: ReactNode;
  /** The maximum height, or the maximum width of a drawer at the side, as a CSS length. */
  maxSize?: string;
  /** Whether the first button or field gets the focus when the drawer is open. */
  autoFocus?: boolean;
  dragDisabled?: boolean;
  /**
   * By default, the page behind the drawer can't be scrolled until the drawer closes. These options allow scrolling all
   * the time, or only after the closing animation.
   */
  preventScrollDisabled?: boolean;
  preventScrollOnClose?: boolean;
  /** Whether the drawer is inside another one. */
  nested?: boolean;
  zIndex?: number;
  scope?: Scope;
  ariaHidden?: boolean;
  className?: string;
  children: ReactNode;
}

interface DrawerProps extends SheetOptions, Pick<PortalProps, "keepMounted"> {
  isOpen: boolean;
  /** The settings of the animation. With `dragImmediate`, the drawer follows the finger without a spring. */
  animation?: Omit<SpringOptions, "start"> & { readonly dragImmediate?: boolean };
  /** Whether an initially open drawer appears without an animation. */
  initSpringDisabled?: boolean;
  onOpenEnd?(): void;
  /** Called when the drawer has disappeared after the user has closed it. */
  onCloseEnd?(): void;
}

function SpringDrawer(props: DrawerProps) {
  const { isOpen, keepMounted, animation = {}, initSpringDisabled = false, onOpenEnd, onCloseEnd, ...sheet } = props;
  const { dragImmediate, disabled, ...spring } = animation;
  const [pulledTo, setPulledTo] = useState(1);
  // Resets the position if the drawer is closed or opened from outside while the finger is still holding it.
  const [wasOpen, setWasOpen] = useState(isOpen);
  if (wasOpen !== isOpen) {
    setWasOpen(isOpen);
    setPulledTo(1);
  }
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
  // biome-ignore lint/correctness/useExhaustiveDependencies: It has come to an end or not with each step.
  useEffect(() => end(), [openPart]);

  const close = () => {
    isClosedByUser.current = true;
    sheet.onClose();
  };
  return (
    <Portal visible={isOpen || openPart > 0} keepMounted={keepMounted} scope="inplace">
      <Sheet {...sheet} onClose={close} isOpen={isOpen} openPart={openPart} onPull={setPulledTo} />
    </Portal>
  );
}

/** A panel that opens from an edge of the window, and that the user can close by pulling it back with a finger. */
export const Drawer: ComponentType<DrawerProps> = withRegistry(new Registry({ id: "Drawer" }).set("Popup", ModalLayer))(
  SpringDrawer,
);

interface SheetProps extends SheetOptions {
  isOpen: boolean;
  openPart: number;
  onPull(openPart: number): void;
}

function Sheet(props: SheetProps) {
  const { isOpen, openPart, onPull, onClose, label, direction = "bottom", titleComponent, maxSize, ...others } = props;
  const { autoFocus = false, dragDisabled = false, preventScrollDisabled, preventScrollOnClose, ...more } = others;
  const { nested, zIndex, scope, ariaHidden, className, children } = more;
  const { Popup: Layer } = useRegistry("Drawer");
  const [container, mark] = useContainer(scope);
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
    if (autoFocus && isThere) findFirstInteractiveElement(content.current!)?.focus();
  }, [autoFocus, isThere]);
  return (
    <>
      {mark}
      <Layer
        ref={focusBox}
        root={{
          ...container,
          ref: setArea,
          className: blockClass("Drawer", { visible: isOpen, direction, nested, view: "default" }, className),
          style: { "--open-part": openPart, zIndex } as CSSProperties,
          "aria-hidden": ariaHidden,
        }}
        backdropClass="Drawer-Overlay"
        className="Drawer-Curtain"
        style={direction === "bottom" ? { maxHeight: maxSize } : { maxWidth: maxSize }}
        aria-label={label}
        onClose={(_: Event, source: string) => isOpen && source === "click" && onClose()}
        closeOnInteractOutside
        locksPage={!preventScrollDisabled && (isOpen || preventScrollOnClose === true)}
      >
        <div className="Drawer-Handle" />
        {titleComponent && <div className="Drawer-Title">{titleComponent}</div>}
        <div ref={content} className="Drawer-Content">
          {children}
        </div>
      </Layer>
    </>
  );
}

/** Focuses the panel rather than a button, so that a key that was meant for the page doesn't press the button. */
function focusBox(box: HTMLElement | null): void {
  box?.focus({ preventScroll: true });
}
