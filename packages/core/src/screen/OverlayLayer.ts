import type { Box } from "@zorvy/graphics";
import type { PageLayout } from "@zorvy/mapper";
import { observable, service } from "@zorvy/signals";

/** A shape that is drawn over a page. Its coordinates are relative to the corner of the page, in pixels at zoom 1. */
export interface OverlayShape extends Box {
  /** "single", "wavy" and "dotted" are lines along the bottom of the box. */
  readonly kind: "fill" | "outline" | "single" | "wavy" | "dotted";
  /** Any CSS colour, including variables. */
  readonly color: string;
  /** The radii of the upper and the lower corners. */
  readonly radii?: readonly [top: number, bottom: number];
}

/**
 * Shapes that display the editor's state on the pages, such as the selection or search results. Drawing them doesn't
 * repaint the page.
 */
export interface OverlayLayer {
  /** The value of the `data-layer` attribute on the layer's elements. */
  readonly name: string;
  /** Layers with a higher value are on top. The selection has 100. */
  readonly zIndex: number;
  /** Whether text remains visible through the layer's colours, as with a highlighter. */
  readonly drawBeforeText?: boolean;
  /**
   * Whether the layer's shapes usually move together, as a caret does. The browser then moves the painted image and
   * doesn't paint it again.
   */
  readonly moves?: boolean;
  /**
   * Called for the visible pages, and again in the next frame after the observable state that it read has changed. The
   * page may be outdated, so its nodes may already be destroyed.
   */
  shapesOn(page: PageLayout, index: number): readonly OverlayShape[];
}

/** The layers that are displayed over each page on the screen. */
export class OverlayLayers {
  @observable.ref accessor layers: readonly OverlayLayer[] = [];

  /** Adds a layer. Returns a function that removes it. */
  add(layer: OverlayLayer): () => void {
    this.layers = [...this.layers, layer];
    return () => {
      this.layers = this.layers.filter((other) => other !== layer);
    };
  }
}

export const overlayLayers = service(OverlayLayers);

/** Returns a shape of the given kind and colour for each box. */
export function boxesToShapes(boxes: readonly Box[], kind: OverlayShape["kind"], color: string): OverlayShape[] {
  return boxes.map(({ x, y, width, height }) => ({ x, y, width, height, kind, color }));
}
