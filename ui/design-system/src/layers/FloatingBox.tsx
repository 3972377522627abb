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

/** All positions next to an anchor, in the order in which they are tried. */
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

/** Distance from the anchor, in addition to half of the tail's length. */
const DISTANCE = 4;

/** An anchor without an element, such as a selection. */
export interface VirtualAnchor {
  getBoundingClientRect(): DOMRect;
  /** The element that scrolls and clips the anchor. */
  readonly contextElement?: Element | undefined;
}

export interface FloatingBoxProps extends Omit<ComponentProps<"div">, "children"> {
  anchor: RefObject<Element | VirtualAnchor | null>;
  /**
   * The allowed positions in order of preference. Default: all. If none has enough space, the box is moved into the
   * window.
   */
  placement?: Placement | readonly Placement[] | undefined;
  /** Distances in pixels along the anchor's edge, and away from it. */
  offset?: readonly [along: number, away?: number];
  /** The minimum distance from the window's edge at a position, and between the tail and the corners. */
  marginThreshold?: number;
  arrowMarginThreshold?: number;
  /** Shift of the tail along its side, in pixels. */
  tailOffset?: number | undefined;
  /** The elements that must contain the box, if they are smaller than the window. */
  boundary?: RefObject<Element | null> | readonly RefObject<Element | null>[] | undefined;
  /** Whether the box keeps its position when the page is scrolled or resized. */
  motionless?: boolean;
  /** Further changes of position and size, such as `applyMinWidth`. */
  modifiers?: readonly Middleware[];
  /**
   * The parent of the box: the end of the page by default, an element, or "inplace" for the position in the React tree.
   */
  scope?: "inplace" | RefObject<Element | null> | undefined;
  /** Called for Escape and for a press outside the box and its anchor, if the box is the top layer. */
  onClose?: CloseHandler | undefined;
  /** Whether the box isn't a layer, so that Escape and presses go to the layers below. */
  disableOverlay?: boolean | undefined;
  /** A function can render a tail. Its position along the side next to the anchor is in `--tail-x` or `--tail-y`. */
  children: ReactNode | ((tailRef: (tail: Element | null) => void) => ReactNode);
}

/**
 * An unstyled box next to an element, visible as long as it is mounted. It never takes the focus; for panels with
 * controls use `Popover`.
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
    // A transform would place text between device pixels.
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
    // biome-ignore lint/a11y/noStaticElementInteractions: the handler prevents a press from moving the focus.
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

/** Limits the height of a box to the available space and to `maxHeight`. */
export function applyMaxHeight({ maxHeight = Number.POSITIVE_INFINITY, padding = 16 } = {}): Middleware {
  const apply = ({ availableHeight, elements }: { availableHeight: number } & MiddlewareState) => {
    elements.floating.style.maxHeight = `${Math.min(availableHeight, maxHeight)}px`;
  };
  return { ...size({ padding, apply }), name: "applyMaxHeight", options: { maxHeight, padding } };
}

/** Returns the anchor without its scale, so that a button that shrinks while it is pressed doesn't move the box. */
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
 * Computes the position where a tail points to the middle of the anchor, and whether the anchor or the box is scrolled
 * out of view. The library has functions for that, but they would increase the start time of every window.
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
