import {
  autoUpdate,
  detectOverflow,
  flip,
  type Middleware,
  offset,
  shift,
  size,
  useFloating,
} from "@floating-ui/react-dom";
import { clamp } from "@zorvy/utils";
import { type ComponentProps, type ReactNode, type RefObject, useLayoutEffect, useState } from "react";
import { createPortal } from "react-dom";
import { keepFocus } from "../focus/keepFocus.ts";
import type { Placement } from "./positioning.ts";
import { useLayer } from "./useLayer.ts";

/** All places beside an anchor, in the order in which they are tried. */
const PLACEMENTS: readonly Placement[] = [
  "top-start",
  "top",
  "top-end",
  "bottom-start",
  "bottom",
  "bottom-end",
  "right-start",
  "right",
  "right-end",
  "left-start",
  "left",
  "left-end",
];
const OPPOSITE = { top: "bottom", bottom: "top", left: "right", right: "left" } as const;

/** How far it stands from its anchor, beside half of its tail. */
const DISTANCE = 4;
/** How near the tail comes to the corners. */
const TAIL_MARGIN = 4;

export interface FloatingBoxProps extends Omit<ComponentProps<"div">, "children"> {
  anchor: RefObject<Element | null>;
  /** Where it should stand. Where there is no room for it, it stands wherever there is. */
  placement?: Placement | readonly Placement[] | undefined;
  /** Escape was pressed, or something other than it and its anchor. Without this, neither concerns it. */
  onClose?: (() => void) | undefined;
  /** It may have a tail, whose place along the side that faces the anchor is `--tail-x` or `--tail-y`. */
  children: ReactNode | ((tailRef: (tail: Element | null) => void) => ReactNode);
}

/**
 * Something without a look of its own that floats beside an element, as long as it is mounted. It never has to do with the
 * focus. A panel in which the user works is a `Popover`.
 */
export function FloatingBox(props: FloatingBoxProps) {
  const { anchor, placement = PLACEMENTS, onClose, children, style, ...rest } = props;
  const [first = "top-start", ...others] = [placement].flat();
  const [tail, setTail] = useState<Element | null>(null);
  const tailLength = tail?.clientWidth ?? 0;
  const { refs, floatingStyles, middlewareData, isPositioned, ...floating } = useFloating({
    placement: first,
    strategy: "fixed",
    // A transform would put the text between pixels.
    transform: false,
    whileElementsMounted: autoUpdate,
    middleware: [
      offset(DISTANCE + tailLength / 2),
      flip({ padding: 16, fallbackPlacements: [...others, opposite(first), ...PLACEMENTS] }),
      shift({ padding: 8 }),
      size({
        padding: 8,
        apply: ({ availableHeight, elements }) =>
          elements.floating.style.setProperty("--available-height", `${availableHeight}px`),
      }),
      facing(tailLength),
    ],
  });
  const { tailAt, isAnchorHidden } = middlewareData.facing ?? {};
  useLayoutEffect(() => refs.setReference(anchor.current), [refs, anchor]);

  const handlePress = (target: EventTarget | null) => {
    const own = [refs.floating.current, anchor.current];
    if (!own.some((element) => target instanceof Node && element?.contains(target))) onClose?.();
  };
  useLayer(onClose !== undefined, () => onClose?.(), { onPress: handlePress });

  const variables = { [isBeside(floating.placement) ? "--tail-y" : "--tail-x"]: `${tailAt}px` };
  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: A press does nothing here, not even to the focus.
    <div
      {...rest}
      ref={refs.setFloating}
      onMouseDown={keepFocus}
      style={{
        ...style,
        ...floatingStyles,
        ...variables,
        visibility: isPositioned && !isAnchorHidden ? undefined : "hidden",
      }}
      data-placement={floating.placement}
    >
      {typeof children === "function" ? children(setTail) : children}
    </div>,
    document.body,
  );
}

/**
 * Says where a tail of this length points at the middle of the anchor, and whether that has been scrolled away. The library can
 * say it too, but the code for it would start with every window.
 */
function facing(tailLength: number): Middleware {
  return {
    name: "facing",
    options: tailLength,
    async fn(state) {
      const { x, y, placement, rects } = state;
      const { reference, floating } = rects;
      const [middle, length] = isBeside(placement)
        ? [reference.y + reference.height / 2 - y, floating.height]
        : [reference.x + reference.width / 2 - x, floating.width];
      const { top, bottom, left, right } = await detectOverflow(state, { elementContext: "reference" });
      return {
        data: {
          tailAt: clamp(middle - tailLength / 2, TAIL_MARGIN, length - tailLength - TAIL_MARGIN),
          isAnchorHidden: Math.max(top, bottom) >= reference.height || Math.max(left, right) >= reference.width,
        },
      };
    },
  };
}

function isBeside(placement: Placement): boolean {
  return /^(left|right)/.test(placement);
}

function opposite(placement: Placement): Placement {
  return placement.replace(/^\w+/, (side) => OPPOSITE[side as keyof typeof OPPOSITE]) as Placement;
}
