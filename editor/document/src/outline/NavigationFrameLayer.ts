/*
 * Draws a translucent frame behind the heading that is hovered in the navigation pane. The pane
 * sets `documentOutline.hovered`, and this layer reads it whenever shapes for a page are
 * requested. `init` must run before the layer takes part in drawing.
 */
import { type OverlayLayer, type OverlayShape, overlayLayers } from "@zorvy/core";
import { type PageLayout, paragraphBoxes } from "@zorvy/mapper";
import { Initable, service } from "@zorvy/signals";

import { documentOutline } from "./DocumentOutline.ts";

const COLOR = "color-mix(in srgb, var(--tessel-color-cool-gray-500, #b5b7c0) 15%, transparent)";
const RADIUS = 4;

/** Highlights the heading on the page whose item in the navigation pane is under the pointer. */
export class NavigationFrameLayer extends Initable implements OverlayLayer {
  readonly name = "navigation-frame";
  readonly zIndex = 0;
  readonly drawBeforeText = true;

  override init(): void {
    super.init();
    // `add` returns the function that removes the layer, which thus runs on destruction.
    this.onDestroy(overlayLayers.add(this));
  }

  shapesOn(page: PageLayout): OverlayShape[] {
    const { hovered } = documentOutline;
    // One heading can yield several boxes, and each gets its own frame.
    const frames = hovered ? paragraphBoxes(page, [hovered.heading]) : [];
    return frames.map((frame) => ({ ...frame, kind: "fill", color: COLOR, radii: [RADIUS, RADIUS] }));
  }
}

export const navigationFrameLayer = service(NavigationFrameLayer);
