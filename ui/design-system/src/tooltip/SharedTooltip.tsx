/*
 * Renders one tooltip for the whole page, taking its text and position from the data attributes of
 * the element that the watcher reports.
 */
import { Tooltip as Base } from "@base-ui/react/tooltip";
import { useEffect, useState } from "react";
import { type Placement, positioning } from "../layers/positioning.ts";
import { watchTooltipOwner } from "./watchTooltipOwner.ts";
import "./SharedTooltip.css";

/** The single tooltip of a page, shown next to the element that it belongs to. */
export function SharedTooltip() {
  // The wrapping object is new for each report, so the attributes are read again even for the same
  // owner.
  const [shown, setShown] = useState<{ owner: HTMLElement }>();
  useEffect(() => watchTooltipOwner((owner) => setShown(owner && { owner })), []);
  if (!shown) return null;
  const { tooltip, tooltipHotkey, tooltipPlacement = "bottom", tooltipOffset = 6 } = shown.owner.dataset;
  // Always open while rendered: `onOpenChange` changes no state, so only the watcher hides it.
  return (
    <Base.Root open disableHoverablePopup onOpenChange={(_, details) => details.allowPropagation()}>
      <Base.Portal>
        <Base.Positioner
          {...positioning(tooltipPlacement as Placement, Number(tooltipOffset), shown.owner)}
          className="tessel-tooltip-positioner"
        >
          <Base.Popup className="tessel-tooltip" role="tooltip">
            {tooltip}
            {tooltipHotkey && <kbd>{tooltipHotkey}</kbd>}
          </Base.Popup>
        </Base.Positioner>
      </Base.Portal>
    </Base.Root>
  );
}
