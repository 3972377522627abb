import { cloneElement, type ReactElement } from "react";
import type { Placement } from "../layers/positioning.ts";

export interface TooltipOptions {
  content: string | undefined;
  /** The keys that do the same, as they are shown. */
  hotkey?: string;
  placement?: Placement;
  /** How long the pointer must rest, in milliseconds. */
  delay?: number;
  offset?: number;
}

/** Gives its one child a tooltip, on hover and on keyboard focus. The child must pass attributes on to its element. */
export function Tooltip({ children, ...options }: TooltipOptions & { children: ReactElement<object> }) {
  return cloneElement(children, tooltipAttributes(options));
}

/** A tooltip costs its control only these attributes, which the page's `SharedTooltip` reads. */
export function tooltipAttributes({ content, hotkey, placement, delay, offset }: TooltipOptions) {
  return {
    "data-tooltip": content,
    "data-tooltip-hotkey": hotkey,
    "data-tooltip-placement": placement,
    "data-tooltip-delay": delay,
    "data-tooltip-offset": offset,
  };
}
