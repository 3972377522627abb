import "./drawings.css";
import { computed, Initable, reaction } from "@zorvy/signals";
import type { ChartElement } from "../charts/buildChartConfig.ts";
import { ChartView } from "../charts/ChartView.ts";
import type { Pane, PaneKey } from "../geometry/layOutPanes.ts";
import type { GridState } from "../scene/GridState.ts";
import { type DrawingItem, drawingItemsOf } from "./drawingItemsOf.ts";
import { PictureView } from "./PictureView.ts";
import { boundingBoxOf, type RotatedRect } from "./RotatedRect.ts";
import { RESIZE_CONTROLS } from "./resizeDrawing.ts";

interface ShownDrawing {
  readonly type: DrawingItem["type"];
  readonly element: HTMLElement;
  readonly view: ChartView | PictureView;
}

/** What the drawings of a window depend on. All of it is observed. */
export interface DrawingsState extends GridState {
  /** The drawing that the user has selected, and where it lies while it is dragged. */
  readonly selectedDrawing: { readonly anchorIndex: number; readonly draft?: RotatedRect } | undefined;
  /** Gets what the pointer is over in the legend of a selected chart. */
  hoverSeries(element: ChartElement | undefined): void;
}

/**
 * The charts and pictures that lie over the cells, each in an element of its own. One that begins in frozen rows or columns
 * stays with them, as long as it may be. Only those in sight have an element.
 */
export class DrawingsLayer extends Initable {
  /** Put it over the grid, at the same corner. */
  readonly element = document.createElement("div");
  /** What lies in each pane is cut off at the pane's top and left, where it would come out from under frozen cells. */
  readonly #clips = new Map<PaneKey, HTMLElement>();
  /** By the keys of their sheets and anchors. */
  readonly #shown = new Map<string, ShownDrawing>();
  #frame: number | undefined;

  constructor(private readonly state: DrawingsState) {
    super();
    this.element.className = "zrv-drawings";
  }

  override init(): void {
    super.init();
    const { state } = this;
    reaction(
      () => [state.isVisible, state.panes, state.pixelRatio, state.model, state.selectedDrawing, this.#items],
      () => {
        // The panes are painted in the same frame, so nothing trembles while the sheet scrolls.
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
    const { state } = this;
    const { model, sheet, panes, zoom, pixelRatio } = state;
    const last = panes.at(-1)!;
    const [right, bottom] = [last.x + last.width, last.y + last.height];
    for (const pane of panes) {
      const { style } = this.#clipOf(pane);
      style.translate = `${pane.x}px ${pane.y}px`;
      Object.assign(style, { width: `${right - pane.x}px`, height: `${bottom - pane.y}px` });
    }
    const seen = new Set<string>();
    for (const item of this.#items) {
      const pane = paneOfDrawing(item, panes);
      const selected = state.selectedDrawing?.anchorIndex === item.anchorIndex ? state.selectedDrawing : undefined;
      const position = selected?.draft ?? item.position;
      const { x, y, width, height, angle } = position;
      const box = boundingBoxOf(position);
      const [left, top] = [box.x - pane.origin.x, box.y - pane.origin.y];
      const [wide, high] = [(right - pane.x) / zoom, (bottom - pane.y) / zoom];
      const isSeen = left < wide && top < high && left + box.width > 0 && top + box.height > 0;
      if (!isSeen || !width || !height) continue;
      const key = `${sheet}/${item.anchorIndex}`;
      seen.add(key);
      const { element, view } = this.#provide(key, item.type);
      const clip = this.#clipOf(pane);
      if (element.parentElement !== clip) clip.append(element);
      const toScreen = (length: number) => `${Math.round(length * zoom * pixelRatio) / pixelRatio}px`;
      element.style.translate = `${toScreen(x - pane.origin.x)} ${toScreen(y - pane.origin.y)}`;
      element.style.rotate = angle ? `${angle}deg` : "";
      element.style.zIndex = `${item.anchorIndex}`;
      element.toggleAttribute("data-selected", !!selected);
      const isSelected = !!selected && !selected.draft;
      void view.show(model, { sheet, anchorIndex: item.anchorIndex, width, height, zoom, pixelRatio, isSelected });
    }
    for (const key of this.#shown.keys()) if (!seen.has(key)) this.#remove(key);
  }

  #clipOf({ key }: Pane): HTMLElement {
    let clip = this.#clips.get(key);
    if (!clip) {
      this.#clips.set(key, (clip = document.createElement("div")));
      // What is frozen lies over what scrolls.
      this.element.prepend(clip);
    }
    return clip;
  }

  #provide(key: string, type: DrawingItem["type"]): ShownDrawing {
    const known = this.#shown.get(key);
    if (known?.type === type) return known;
    if (known) this.#remove(key);
    const element = document.createElement("div");
    const canvas = document.createElement("canvas");
    element.className = "zrv-drawing";
    // The handles, which only a selected drawing shows.
    element.append(canvas, ...RESIZE_CONTROLS.map(() => document.createElement("i")));
    const onHover = (hovered: ChartElement | undefined) => this.state.hoverSeries(hovered);
    const view =
      type === "chart" ? new ChartView(canvas, { container: this.element, onHover }) : new PictureView(canvas);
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

/** The pane whose cells a drawing begins in. */
export function paneOfDrawing({ from }: DrawingItem, panes: readonly Pane[]): Pane {
  const isFrozenX = panes.some(({ scrollsX, range }) => !scrollsX && from.col <= range[3]);
  const isFrozenY = panes.some(({ scrollsY, range }) => !scrollsY && from.row <= range[2]);
  return panes.find(({ scrollsX, scrollsY }) => scrollsX !== isFrozenX && scrollsY !== isFrozenY)!;
}
