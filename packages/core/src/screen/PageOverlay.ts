/*
 * Keeps one SVG surface per layer over a page element and repaints it when the observable state
 * behind its shapes changes. A change doesn't paint at once: the layer's autorun puts its repaint
 * into a shared set and calls requestDraw, and the owner later calls draw to run what is waiting.
 * That call also picks up added and removed layers. The autoruns last until their layer is removed
 * or destroy is called.
 */
import type { PageLayout } from "@zorvy/mapper";
import { autorun, type Disposer, logger } from "@zorvy/signals";
import { createShapeSurface, drawShapes, moveSurfaceToShapes } from "./drawShapes.ts";
import { type OverlayLayer, type OverlayShape, overlayLayers } from "./OverlayLayer.ts";

/** The page element under an overlay. All properties except `element` are observable. */
interface PageSheet {
  readonly element: HTMLElement;
  readonly page: PageLayout | undefined;
  readonly index: number;
  readonly zoom: number;
}

/** The layers over one page element. Each layer is updated separately, and only when `draw` is called. */
export class PageOverlay {
  readonly #shown = new Map<OverlayLayer, Disposer>();
  readonly #pendingDraws = new Set<() => void>();

  constructor(
    private readonly sheet: PageSheet,
    private readonly requestDraw: () => void,
  ) {}

  get needsDraw(): boolean {
    return this.#pendingDraws.size > 0;
  }

  /** Draws the layers whose state has changed. */
  draw(): void {
    this.#keep(overlayLayers.layers);
    // Copied after #keep, so that new layers are painted in the same call. Clearing the set first
    // keeps requests made during painting for the next call.
    const draws = [...this.#pendingDraws];
    this.#pendingDraws.clear();
    for (const draw of draws) draw();
  }

  destroy(): void {
    this.#keep([]);
  }

  #keep(layers: readonly OverlayLayer[]): void {
    for (const [layer, end] of this.#shown) {
      if (layers.includes(layer)) continue;
      end();
      this.#shown.delete(layer);
    }
    for (const layer of layers) if (!this.#shown.has(layer)) this.#shown.set(layer, this.#show(layer));
  }

  #show(layer: OverlayLayer): Disposer {
    const surface = createShapeSurface();
    surface.dataset.layer = layer.name;
    surface.style.zIndex = String(layer.zIndex);
    // Multiplying leaves black text black beneath a coloured shape.
    if (layer.drawBeforeText) surface.style.mixBlendMode = "multiply";
    const scheduler = (draw: () => void) => {
      this.#pendingDraws.add(draw);
      this.requestDraw();
    };
    const stop = autorun(() => this.#paint(layer, surface), { scheduler });
    return () => {
      stop();
      surface.remove();
    };
  }

  #paint(layer: OverlayLayer, surface: SVGSVGElement): void {
    // Reading these inside the autorun subscribes the layer to them, so a new page or zoom also
    // causes a repaint.
    const { page, index, element, zoom } = this.sheet;
    let shapes: readonly OverlayShape[] = [];
    // A layer that throws is left without shapes and loses its surface, while the other layers are
    // still drawn.
    try {
      if (page) shapes = layer.shapesOn(page, index);
    } catch (error) {
      logger.error("An overlay can't be drawn", "mapper", { error, additional: { layer: layer.name } });
    }
    // The browser would blend even an empty layer with the page.
    if (!page || !shapes.length) {
      surface.remove();
      return;
    }
    const viewBox = `0 0 ${page.width} ${page.height}`;
    if (surface.getAttribute("viewBox") !== viewBox) surface.setAttribute("viewBox", viewBox);
    drawShapes(surface, layer.moves ? moveSurfaceToShapes(surface, shapes, page, zoom) : shapes);
    // A surface removed for lack of shapes is kept and attached again here.
    if (!surface.parentNode) element.append(surface);
  }
}
