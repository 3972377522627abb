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
  /** What it stands beside. Without one, the style sheet says where it is. */
  anchor?: FloatingBoxProps["anchor"];
  /** Where it should stand, by preference. */
  direction?: Direction | readonly Direction[] | undefined;
  hasTail?: boolean;
  /** In pixels. */
  tailSize?: number;
  tailRef?: Ref<Element>;
  zIndex?: number;
  /** Takes its tail, and returns what stands there in its place. */
  unstable_onRenderTail?: (tail: ReactElement) => ReactNode;
  /** What else may be pressed without closing it. Beside an anchor, that is the anchor alone. */
  unstable_essentialRefs?: readonly RefObject<Element | null>[];
  /** What stands before and after the rest. */
  addonBefore?: ReactNode;
  addonAfter?: ReactNode;
  theme?: "clear" | "normal";
  view?: "default";
  /** It has no look of its own, but that of what it holds. */
  nonvisual?: boolean;
}

export interface PopupProps extends PopupBoxProps, Pick<PortalProps, "visible" | "keepMounted"> {}

// There, nothing but links and buttons would be told of clicks.
if (typeof navigator !== "undefined" && /iPhone|iPad|iPod/.test(navigator.userAgent)) {
  document.body.classList.add("click-event");
}

/** A few words that float over the page, most often beside an element, as an advertisement's details. */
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
    return <FreeBox {...box} placement={[direction].flat()[0]} essentialRefs={essentialRefs} inside={draw(() => {})} />;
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

function FreeBox({ onClose, disableOverlay, essentialRefs, scope, placement, inside, ref, ...rest }: FreeBoxProps) {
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
