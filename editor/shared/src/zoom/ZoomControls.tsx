/*
 * Builds the zoom controls for one view and runs their actions through the action table with
 * "Footer" as the place.
 */
import { ZoomPicker } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import type { ComponentType } from "react";
import type { Action } from "../actions/Action.ts";
import { actionTable } from "../actions/ActionTable.ts";
import { ActionButton } from "../controls/ActionButton.tsx";
import type { ZoomableView } from "./zoomFeature.ts";

/** Creates the zoom controls of the status bar: buttons, with the percentage between the last two. */
export function createZoomControls(
  view: ZoomableView,
  setZoom: Action<number | undefined>,
  buttons: readonly Action[],
): ComponentType {
  // Only this part observes the zoom, so a change doesn't render the buttons again.
  const Percent = observer(() => (
    <ZoomPicker
      zoom={view.zoom}
      min={view.zoomMin}
      max={view.zoomMax}
      testId="zoom"
      onChange={(zoom) =>
        actionTable.run(setZoom, "Footer", zoom, { additionalTallyoValue: `${Math.round(zoom * 100)}` })
      }
    />
  ));
  // Splits off the last button: `[fit, zoomOut, zoomIn]` gives `zoomIn` and `[zoomOut, fit]`,
  // which is reversed again below to restore the order.
  const [zoomIn, ...before] = buttons.toReversed();
  return () => (
    <>
      {before.toReversed().map((action) => (
        <ActionButton key={action.name} action={action} place="Footer" />
      ))}
      <Percent />
      <ActionButton action={zoomIn!} place="Footer" />
    </>
  );
}
