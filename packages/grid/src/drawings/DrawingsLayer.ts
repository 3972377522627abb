import "./drawings.css";
import { computed, Initable, reaction } from "@zorvy/signals";
import type { ChartElement } from "../charts/rendering/buildChartConfig.ts";
import type { Pane, PaneKey } from "../geometry/layOutPanes.ts";
import type { GridState } from "../scene/GridState.ts";
import { ChartView } from "./ChartView.ts";
import { cornerCellOf, type DrawingItem, drawingItemsOf } from "./drawingItemsOf.ts";
import { PictureView } from "./PictureView.ts";
import { boundingBoxOf, boxesOverlap, type RotatedRect } from "./RotatedRect.ts";
import { RESIZE_CONTROLS } from "./resizeDrawing.ts";
import { ROTATION_HANDLE_GAP } from "./rotateDrawing.ts";

interface VisibleDrawing {
  readonly type: DrawingItem["type"];
  readonly element: HTMLElement;
  readonly view: ChartView | PictureView;
}

/** The selected drawing. */
export interface SelectedDrawing {
  readonly anchorIndex: number;
  /** The position while the drawing is dragged. */
  readonly draft?: RotatedRect;
  /** The element in which the user edits the title of a chart. It is placed at the chart's corner. */
  readonly titleEditor?: HTMLElement;
  /** Whether the chart leaves out its title, because the editor shows it. */
  readonly hidesTitle?: boolean;
}

/** The observable state that the drawings of a window depend on. */
export interface DrawingsState extends GridState {
  readonly selectedDrawing: SelectedDrawing | undefined;
  /** Called with the legend entry under the pointer, if a chart is selected. */
  hoverSeries(element: ChartElement | undefined): void;
  /** Whether the user can't change the drawings of the sheet. */
  readonly areDrawingsLocked: boolean;
  /** Called to delete a picture that can't be shown. */
  removeDrawing(anchorIndex: number): void;
}

/**
 * The charts and pictures over the cells. Only visible drawings have elements. A drawing that begins in frozen rows or
 * columns doesn't scroll.
 */
export class DrawingsLayer extends Initable {
  /** To be placed over the grid, at the same corner. */
  readonly element = document.createElement("div");
  /** An element for each pane, which cuts off drawings where frozen cells cover them. */
  readonly #clips = new Map<PaneKey, HTMLElement>();
  /** By sheet and anchor. */
  readonly #shown = new Map<string, VisibleDrawing>();
  #frame: number | undefined;

  constructor(private readonly state: DrawingsState) {
    super();
    this.element.className = "zrv-drawings";
  }

  override init(): void {
    super.init();
    const { state } = this;
    reaction(
      () => [
        state.isVisible,
        state.panes,
        state.pixelRatio,
        state.model,
        state.selectedDrawing,
        state.areDrawingsLocked,
        this.#items,
      ],
      () => {
        // Updated in the same frame in which the panes are painted, so that drawings don't lag behind while the sheet
        // scrolls.
        this.#frame ??= requestAnimationFrame(() => {
          this.#frame = undefined;
          if (state.isVisible) this.#place();
        });
      },
      { fireImmediately: true },
    );
    this.onDestroy(() => {
      if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
      for (const key of this.#shown.keys()) this.#remove(key);
      this.element.remove();
    });
  }

  @computed get #items(): readonly DrawingItem[] {
    const { model, sheet, geometry } = this.state;
    return drawingItemsOf(model.worksheet[sheet], geometry);
  }

  #place(): void {
    const { sheet, panes, zoom, selectedDrawing, geometry } = this.state;
    const last = panes.at(-1)!;
    const [right, bottom] = [last.x + last.width, last.y + last.height];
    for (const pane of panes) {
      const { style } = this.#clipOf(pane);
      style.translate = `${pane.x}px ${pane.y}px`;
      Object.assign(style, { width: `${right - pane.x}px`, height: `${bottom - pane.y}px` });
    }
    this.element.toggleAttribute("data-locked", this.state.areDrawingsLocked);
    const seen = new Set<string>();
    for (const stored of this.#items) {
      const selected = selectedDrawing?.anchorIndex === stored.anchorIndex ? selectedDrawing : undefined;
      const draft = selected?.draft;
      const item = draft ? { ...stored, position: draft, from: cornerCellOf(draft, geometry) } : stored;
      const { position } = item;
      const pane = paneOfDrawing(item, panes);
      const sight = { ...pane.origin, width: (right - pane.x) / zoom, height: (bottom - pane.y) / zoom };
      // Drawings on hidden cells are hidden with them. Otherwise, filtering would gather all their pictures in one
      // place.
      if (!position.width || !position.height || !boxesOverlap(boundingBoxOf(position), sight)) continue;
      const key = `${sheet}/${item.anchorIndex}`;
      seen.add(key);
      this.#show(this.#provide(key, item), item, pane, selected);
    }
    for (const key of this.#shown.keys()) if (!seen.has(key)) this.#remove(key);
  }

  #show(
    { element, view }: VisibleDrawing,
    { anchorIndex, position }: DrawingItem,
    pane: Pane,
    selected: SelectedDrawing | undefined,
  ): void {
    const { model, sheet, zoom, pixelRatio } = this.state;
    const { x, y, width, height, angle } = position;
    const clip = this.#clipOf(pane);
    if (element.parentElement !== clip) clip.append(element);
    const toScreen = (length: number) => `${Math.round(length * zoom * pixelRatio) / pixelRatio}px`;
    element.style.translate = `${toScreen(x - pane.origin.x)} ${toScreen(y - pane.origin.y)}`;
    element.style.rotate = angle ? `${angle}deg` : "";
    element.style.setProperty("--zoom", `${zoom}`);
    element.style.zIndex = `${anchorIndex}`;
    element.toggleAttribute("data-selected", !!selected);
    const { draft, titleEditor, hidesTitle } = selected ?? {};
    if (titleEditor && titleEditor.parentElement !== element) element.append(titleEditor);
    const isSelected = !!selected && !draft;
    void view.show(model, { sheet, anchorIndex, width, height, zoom, pixelRatio, isSelected, hidesTitle });
  }

  #clipOf({ key }: Pane): HTMLElement {
    let clip = this.#clips.get(key);
    if (!clip) {
      this.#clips.set(key, (clip = document.createElement("div")));
      // Frozen drawings cover scrolled ones.
      this.element.prepend(clip);
    }
    return clip;
  }

  #provide(key: string, { type, anchorIndex }: DrawingItem): VisibleDrawing {
    const known = this.#shown.get(key);
    if (known?.type === type) return known;
    if (known) this.#remove(key);
    const element = document.createElement("div");
    const canvas = document.createElement("canvas");
    element.className = "zrv-drawing";
    // The resize handles, which are only visible on a selected drawing.
    element.append(canvas, ...RESIZE_CONTROLS.map(() => document.createElement("i")));
    if (type === "picture") element.append(rotationHandle());
    const onHover = (hovered: ChartElement | undefined) => this.state.hoverSeries(hovered);
    const view =
      type === "chart"
        ? new ChartView(canvas, { container: this.element, onHover })
        : new PictureView(canvas, () => this.state.removeDrawing(anchorIndex));
    const shown = { type, element, view };
    this.#shown.set(key, shown);
    return shown;
  }

  #remove(key: string): void {
    const { view, element } = this.#shown.get(key)!;
    view.destroy();
    element.remove();
    this.#shown.delete(key);
  }
}

function rotationHandle(): HTMLElement {
  const handle = document.createElement("i");
  handle.className = "zrv-rotation-handle";
  handle.style.marginTop = `${ROTATION_HANDLE_GAP - 5}px`;
  return handle;
}

/** Returns the pane that contains the top left corner of a drawing. */
export function paneOfDrawing({ from }: DrawingItem, panes: readonly Pane[]): Pane {
  const isFrozenX = panes.some(({ scrollsX, range }) => !scrollsX && from.col <= range[3]);
  const isFrozenY = panes.some(({ scrollsY, range }) => !scrollsY && from.row <= range[2]);
  return panes.find(({ scrollsX, scrollsY }) => scrollsX !== isFrozenX && scrollsY !== isFrozenY)!;
}
