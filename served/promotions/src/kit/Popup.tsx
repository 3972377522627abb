import { type Placement, useLayer } from "@zorvy/design-system";
import { FloatingBox, type FloatingBoxProps } from "@zorvy/design-system/floating";
import { type ReactNode, type Ref, useRef } from "react";
import { createPortal } from "react-dom";
import { blockClass } from "./blockClass.ts";
import { PopupTail } from "./PopupTail.tsx";
import { Portal, type PortalProps } from "./Portal.tsx";
import { useRegistry } from "./registry/withRegistry.ts";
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
  /** Neither Escape nor clicks elsewhere concern it. */
  disableOverlay?: boolean;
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
export function Popup({ visible, keepMounted, ...box }: PopupProps) {
  return (
    <Portal visible={visible} keepMounted={keepMounted} scope="inplace">
      <PopupBox {...box} />
    </Portal>
  );
}

function PopupBox(props: PopupBoxProps) {
  const { anchor, direction, hasTail, tailSize, tailRef, zIndex, disableOverlay, onClose, children, ...others } = props;
  const { addonBefore, addonAfter, theme, view = "default", nonvisual, className, style, ...rest } = others;
  const { Tail = PopupTail } = useRegistry("Popup2");
  const box = {
    ...rest,
    onClose: disableOverlay ? undefined : onClose,
    className: blockClass("Popup2", { visible: true, target: anchor && "anchor", theme, view, nonvisual }, className),
    style: zIndex === undefined ? style : { ...style, zIndex },
  };
  const draw = (placeRef: (tail: Element | null) => void) => (
    <>
      {addonBefore}
      {typeof children === "function" ? children(placeRef) : children}
      {addonAfter}
      {hasTail && <Tail placeRef={placeRef} tailRef={tailRef} size={tailSize} />}
    </>
  );
  if (!anchor) return <FreeBox {...box} placement={[direction].flat()[0]} inside={draw(() => {})} />;
  return (
    <FloatingBox {...box} anchor={anchor} placement={direction}>
      {draw}
    </FloatingBox>
  );
}

interface FreeBoxProps extends Omit<FloatingBoxProps, "anchor" | "placement" | "children"> {
  placement: Direction | undefined;
  inside: ReactNode;
}

function FreeBox({ onClose, scope, placement, inside, ...rest }: FreeBoxProps) {
  const { offset, marginThreshold, arrowMarginThreshold, boundary, motionless, modifiers, ...box } = rest;
  const ref = useRef<HTMLDivElement>(null);
  const onPress = (target: EventTarget | null) => ref.current?.contains(target as Node | null) || onClose?.();
  useLayer(onClose !== undefined, () => onClose?.(), { onPress });
  const element = (
    <div {...box} ref={ref} data-placement={placement}>
      {inside}
    </div>
  );
  return scope === "inplace" ? element : createPortal(element, scope?.current ?? document.body);
}
