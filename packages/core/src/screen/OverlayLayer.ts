import type { Box } from "@zorvy/graphics";
import type { PageLayout } from "@zorvy/mapper";
import { observable, service } from "@zorvy/signals";

/** A mark on a page, in pixels at zoom 1 from its corner. */
export interface Shape extends Box {
  /** "single", "wavy" and "dotted" are lines along the foot of the box. */
  readonly kind: "fill" | "outline" | "single" | "wavy" | "dotted";
  /** Any colour of CSS, a variable too. */
  readonly color: string;
  /** Of the upper corners and of the lower ones. */
  readonly radii?: readonly [top: number, bottom: number];
}

/**
 * Marks that show the editor's state on the pages: a selection, a search's matches. Drawing them never paints the page.
 */
export interface OverlayLayer {
  /** Its elements carry it as `data-layer`. */
  readonly name: string;
  /** The higher lies on top. The selection has 100. */
  readonly zIndex: number;
  /** The letters show through its colours, as through a marker's. */
  readonly drawBeforeText?: boolean;
  /** Its shapes mostly go from place to place together, as a caret does. Then the browser moves what it has painted. */
  readonly moves?: boolean;
  /**
   * Called for the pages in sight, and again in the frame after observable state that it read has changed. The page may
   * be behind the document, so its nodes may be destroyed.
   */
  shapesOn(page: PageLayout, index: number): readonly Shape[];
}

/** The layers that lie over every page on the screen. */
export class OverlayLayers {
  @observable.ref accessor layers: readonly OverlayLayer[] = [];

  /** Returns the function that takes the layer away. */
  add(layer: OverlayLayer): () => void {
    this.layers = [...this.layers, layer];
    return () => {
      this.layers = this.layers.filter((other) => other !== layer);
    };
  }
}

export const overlayLayers = service(OverlayLayers);

/** Shapes of one kind and colour. */
export function shapesOf(boxes: readonly Box[], kind: Shape["kind"], color: string): Shape[] {
  return boxes.map(({ x, y, width, height }) => ({ x, y, width, height, kind, color }));
}
