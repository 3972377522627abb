import {
  autoUpdate,
  type Dimensions,
  detectOverflow,
  flip,
  type Middleware,
  type MiddlewareState,
  offset,
  type SideObject,
  shift,
  size,
  useFloating,
} from "@floating-ui/react-dom";
import { clamp } from "@zorvy/utils";
import {
  type ComponentProps,
  type ReactNode,
  type RefObject,
  useImperativeHandle,
  useLayoutEffect,
  useState,
} from "react";
import { createPortal } from "react-dom";
import { keepFocus } from "../focus/keepFocus.ts";
import type { Placement } from "./positioning.ts";
import { type CloseHandler, useOverlay } from "./useOverlay.ts";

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

/** How far it stands from its anchor, beside half of its tail. */
const DISTANCE = 4;

/** Something without an element of its own, as a selection. */
export interface VirtualAnchor {
  getBoundingClientRect(): DOMRect;
  /** What scrolls and clips it. */
  readonly contextElement?: Element | undefined;
}

export interface FloatingBoxProps extends Omit<ComponentProps<"div">, "children"> {
  anchor: RefObject<Element | VirtualAnchor | null>;
  /**
   * Where it may stand, by preference; anywhere unless said otherwise. Where no place has room, it is moved into the
   * window.
   */
  placement?: Placement | readonly Placement[] | undefined;
  /** How many pixels it is moved along the anchor's edge, and away from it. */
  offset?: readonly [along: number, away?: number];
  /** How much room a place needs to have left, and how near the tail comes to the corners. */
  marginThreshold?: number;
  arrowMarginThreshold?: number;
  /** How many pixels the tail is moved along its side. */
  tailOffset?: number | undefined;
  /** What it has to stay inside, if that is less than the window. */
  boundary?: RefObject<Element | null> | readonly RefObject<Element | null>[] | undefined;
  /** It stays where it is, whatever is scrolled or resized. */
  motionless?: boolean;
  /** What else is done to its place and size, as `applyMinWidth`. */
  modifiers?: readonly Middleware[];
  /** Where its element goes: to the end of the page, to an element, or where it stands itself. */
  scope?: "inplace" | RefObject<Element | null> | undefined;
  /**
   * Escape was pressed, or something other than it and its anchor. Without this, both do nothing, as long as it is on
   * top.
   */
  onClose?: CloseHandler | undefined;
  /** Neither concerns it, but what lies below. */
  disableOverlay?: boolean | undefined;
  /** It may have a tail, whose place along the side that faces the anchor is `--tail-x` or `--tail-y`. */
  children: ReactNode | ((tailRef: (tail: Element | null) => void) => ReactNode);
}

/**
 * Something without a look of its own that floats beside an element, as long as it is mounted. It never has to do with
 * the focus. A panel in which the user works is a `Popover`.
 */
export function FloatingBox(props: FloatingBoxProps) {
  const { anchor, placement = PLACEMENTS, onClose, disableOverlay = false, children, ref, style, ...others } = props;
  const { offset: [along, away = DISTANCE] = [0], marginThreshold = 16, arrowMarginThreshold = 4, ...more } = others;
  const { tailOffset = 0, boundary, motionless = false, modifiers = [], scope, ...rest } = more;
  const [first = "top-start", ...next] = [placement].flat();
  const [tail, setTail] = useState<Element | null>(null);
  const tailLength = tail?.clientWidth ?? 0;
  const limits = [boundary ?? []].flat().flatMap(({ current }) => current ?? []);
  const inside = limits.length ? { boundary: limits } : {};
  const { refs, floatingStyles, middlewareData, isPositioned, ...floating } = useFloating({
    placement: first,
    strategy: "fixed",
    // A transform would put the text between pixels.
    transform: false,
    whileElementsMounted: motionless ? undefined : autoUpdate,
    middleware: [
      offset({ mainAxis: away + tailLength / 2, crossAxis: along }),
      flip({ ...inside, padding: marginThreshold, fallbackPlacements: next }),
      shift({ ...inside, padding: 8, crossAxis: true }),
      size({
        padding: 8,
        apply: ({ availableHeight, elements }) =>
          elements.floating.style.setProperty("--available-height", `${availableHeight}px`),
      }),
      ...modifiers,
      facing(tailLength, arrowMarginThreshold, tailOffset, inside),
    ],
  });
  const { tailAt, isAnchorHidden, hasEscaped } = middlewareData.facing ?? {};
  useLayoutEffect(() => refs.setReference(unscaled(anchor.current)), [refs, anchor]);

  useImperativeHandle(ref, () => refs.floating.current as HTMLDivElement, [refs]);
  useOverlay(!disableOverlay, onClose, [refs.floating, anchor]);

  const variables = { [isBeside(floating.placement) ? "--tail-y" : "--tail-x"]: `${tailAt}px` };
  const box = (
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
      data-popper-placement={floating.placement}
      data-popper-reference-hidden={isAnchorHidden ? "" : undefined}
      data-popper-escaped={hasEscaped ? "" : undefined}
    >
      {typeof children === "function" ? children(setTail) : children}
    </div>
  );
  return scope === "inplace" ? box : createPortal(box, scope?.current ?? document.body);
}

/** Makes a box at least as wide as its anchor. */
export const applyMinWidth: Middleware = {
  name: "applyMinWidth",
  fn({ rects, elements }: MiddlewareState) {
    elements.floating.style.minWidth = `${rects.reference.width}px`;
    return {};
  },
};

/** Makes a box no higher than there is room for, or than this. */
export function applyMaxHeight({ maxHeight = Number.POSITIVE_INFINITY, padding = 16 } = {}): Middleware {
  const apply = ({ availableHeight, elements }: { availableHeight: number } & MiddlewareState) => {
    elements.floating.style.maxHeight = `${Math.min(availableHeight, maxHeight)}px`;
  };
  return { ...size({ padding, apply }), name: "applyMaxHeight", options: { maxHeight, padding } };
}

/** A button that shrinks while it is pressed doesn't move what floats beside it. */
function unscaled(anchor: Element | VirtualAnchor | null): Element | VirtualAnchor | null {
  if (!(anchor instanceof Element)) return anchor;
  return {
    contextElement: anchor,
    getBoundingClientRect() {
      const { x, y, width, height } = anchor.getBoundingClientRect();
      const { a, d, is2D } = new DOMMatrix(getComputedStyle(anchor).transform);
      const [across, down] = is2D && a && d ? [width / a, height / d] : [width, height];
      return new DOMRect(x - (across - width) / 2, y - (down - height) / 2, across, down);
    },
  };
}

/**
 * Says where a tail of this length points at the middle of the anchor, and whether that or the box itself has been
 * scrolled away. The library can say it too, but the code for it would start with every window.
 */
function facing(tailLength: number, margin: number, tailOffset: number, limits: object): Middleware {
  return {
    name: "facing",
    options: [tailLength, margin, tailOffset, limits],
    async fn(state) {
      const { x, y, placement, rects } = state;
      const { reference, floating } = rects;
      const [middle, length] = isBeside(placement)
        ? [reference.y + reference.height / 2 - y, floating.height]
        : [reference.x + reference.width / 2 - x, floating.width];
      return {
        data: {
          tailAt: clamp(middle - tailLength / 2, margin, length - tailLength - margin) + tailOffset,
          isAnchorHidden: isOutside(await detectOverflow(state, { ...limits, elementContext: "reference" }), reference),
          hasEscaped: isOutside(await detectOverflow(state, limits), floating),
        },
      };
    },
  };
}

function isOutside({ top, bottom, left, right }: SideObject, { width, height }: Dimensions): boolean {
  return Math.max(top, bottom) >= height || Math.max(left, right) >= width;
}

function isBeside(placement: Placement): boolean {
  return /^(left|right)/.test(placement);
}
