import { type Placement, useOverlay } from "@zorvy/design-system";
import { FloatingBox, type FloatingBoxProps } from "@zorvy/design-system/floating";
import { type ComponentType, type ReactElement, type ReactNode, type Ref, type RefObject, useRef } from "react";
import { createPortal } from "react-dom";
import { blockClass } from "./blockClass.ts";
import { PopupTail } from "./PopupTail.tsx";
import { Portal, type PortalProps } from "./Portal.tsx";
import { Registry } from "./registry/Registry.ts";
import { useForkRef } from "./registry/references.ts";
import { useRegistry, withRegistry } from "./registry/withRegistry.ts";
import "./Popup.css";

export type Direction = Placement;

interface PopupBoxProps extends Omit<FloatingBoxProps, "placement" | "anchor"> {
  /** The element next to which the popup is placed. Without it, the style sheet determines the position. */
  anchor?: FloatingBoxProps["anchor"];
  /** The preferred sides of the anchor, in order. */
  direction?: Direction | readonly Direction[] | undefined;
  hasTail?: boolean;
  tailSize?: number;
  tailRef?: Ref<Element>;
  zIndex?: number;
  /** Returns a replacement for the tail. */
  unstable_onRenderTail?: (tail: ReactElement) => ReactNode;
  /**
   * Additional elements that can be clicked without closing the popup. Ignored if there is an `anchor`, which then is
   * the only one.
   */
  unstable_essentialRefs?: readonly RefObject<Element | null>[];
  /** Elements before and after the contents. */
  addonBefore?: ReactNode;
  addonAfter?: ReactNode;
  theme?: "clear" | "normal";
  view?: "default";
  /** Whether the popup has no styles of its own. */
  nonvisual?: boolean;
}

export interface PopupProps extends PopupBoxProps, Pick<PortalProps, "visible" | "keepMounted"> {}

// On these devices, only links and buttons receive click events unless the body has this class.
if (typeof navigator !== "undefined" && /iPhone|iPad|iPod/.test(navigator.userAgent)) {
  document.body.classList.add("click-event");
}

/** A small box above the page, usually next to an element, for example with details of an advertisement. */
export const Popup: ComponentType<PopupProps> = withRegistry(new Registry({ id: "Popup2" }).set("Tail", PopupTail))(
  ({ visible, keepMounted, ...box }: PopupProps) => (
    <Portal visible={visible} keepMounted={keepMounted} scope="inplace">
      <PopupBox {...box} />
    </Portal>
  ),
);

function PopupBox(props: PopupBoxProps) {
  const {
    anchor,
    direction,
    hasTail,
    tailSize,
    tailRef,
    zIndex,
    offset: [along, away] = [0],
    children,
    ...others
  } = props;
  const { addonBefore, addonAfter, theme, view = "default", nonvisual, className, style, ...more } = others;
  const { unstable_onRenderTail: drawTail, unstable_essentialRefs: essentialRefs = [], ...rest } = more;
  const { Tail } = useRegistry("Popup2");
  const box = {
    ...rest,
    className: blockClass("Popup2", { visible: true, target: anchor && "anchor", theme, view, nonvisual }, className),
    style: zIndex === undefined ? style : { ...style, zIndex },
  };
  const draw = (placeRef: (tail: Element | null) => void) => {
    const tail = <Tail placeRef={placeRef} tailRef={tailRef} size={tailSize} />;
    return (
      <>
        {addonBefore}
        {typeof children === "function" ? children(placeRef) : children}
        {addonAfter}
        {drawTail ? drawTail(tail) : hasTail && tail}
      </>
    );
  };
  if (!anchor) {
    return (
      <UnanchoredBox {...box} placement={[direction].flat()[0]} essentialRefs={essentialRefs} inside={draw(() => {})} />
    );
  }
  return (
    <FloatingBox {...box} anchor={anchor} placement={direction} offset={[along, away ?? (hasTail ? 0 : 4)]}>
      {draw}
    </FloatingBox>
  );
}

interface FreeBoxProps extends Omit<FloatingBoxProps, "anchor" | "placement" | "offset" | "children"> {
  placement: Direction | undefined;
  essentialRefs: readonly RefObject<Element | null>[];
  inside: ReactNode;
}

function UnanchoredBox({
  onClose,
  disableOverlay,
  essentialRefs,
  scope,
  placement,
  inside,
  ref,
  ...rest
}: FreeBoxProps) {
  const { marginThreshold, arrowMarginThreshold, tailOffset, boundary, motionless, modifiers, ...box } = rest;
  const own = useRef<HTMLDivElement>(null);
  useOverlay(!disableOverlay, onClose, [own, ...essentialRefs]);
  const element = (
    <div {...box} ref={useForkRef(own, ref)} data-popper-placement={placement}>
      {inside}
    </div>
  );
  return scope === "inplace" ? element : createPortal(element, scope?.current ?? document.body);
}
