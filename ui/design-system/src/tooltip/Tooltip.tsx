import { cloneElement, type ReactElement } from "react";
import type { Placement } from "../layers/positioning.ts";

export interface TooltipOptions {
  content: string | undefined;
  /** The displayed keyboard shortcut. */
  hotkey?: string;
  placement?: Placement;
  /** Delay in milliseconds before the tooltip appears. */
  delay?: number;
  offset?: number;
}

/** Adds a tooltip to its child, for hover and keyboard focus. The child must pass attributes to its element. */
export function Tooltip({ children, ...options }: TooltipOptions & { children: ReactElement<object> }) {
  return cloneElement(children, tooltipAttributes(options));
}

/** Returns the attributes that `SharedTooltip` reads, so that a tooltip adds no other cost to its control. */
export function tooltipAttributes({ content, hotkey, placement, delay, offset }: TooltipOptions) {
  return {
    "data-tooltip": content,
    "data-tooltip-hotkey": hotkey,
    "data-tooltip-placement": placement,
    "data-tooltip-delay": delay,
    "data-tooltip-offset": offset,
  };
}
