/*
 * Shows buttons for fitting and stepping the zoom, with a picker for the exact value between them.
 * The picker reads the zoom from the store and sends a choice back as an action.
 */
import { ZoomPicker } from "@zorvy/design-system";
import { actionTable } from "@zorvy/editor-shared";
import { ActionButton } from "@zorvy/editor-shared/controls";
import { viewport } from "@zorvy/graphics";
import { observer } from "@zorvy/signals/react";
import { zoomStore } from "./ZoomStore.ts";
import { fitWidth, setZoom, zoomIn, zoomOut } from "./zoomFeature.ts";

/** The zoom in the status bar. */
export function ZoomControls() {
  return (
    <>
      <ActionButton action={fitWidth} place="Footer" />
      <ActionButton action={zoomOut} place="Footer" />
      <Percent />
      <ActionButton action={zoomIn} place="Footer" />
    </>
  );
}

/**
 * An observer of its own, so a changing zoom renders the picker again and not the buttons beside
 * it.
 */
const Percent = observer(() => (
  <ZoomPicker
    zoom={zoomStore.zoom}
    min={viewport.zoom.zoomMin}
    max={viewport.zoom.zoomMax}
    testId="zoom"
    onChange={(zoom) => actionTable.run(setZoom, "Footer", zoom)}
  />
));
