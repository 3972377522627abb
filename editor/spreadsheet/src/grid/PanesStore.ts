import { type Point, viewport } from "@zorvy/graphics";
import { layOutPanes, type Pane } from "@zorvy/grid";
import { containsCell } from "@zorvy/ranges";
import { computed, service } from "@zorvy/signals";
import { gridDataStore } from "./GridDataStore.ts";
import { scrollStore } from "./ScrollStore.ts";

/** The parts of the window that scroll by themselves. */
export class PanesStore {
  /** How many pixels of the screen a pixel of the page takes. */
  get pixelRatio(): number {
    return viewport.devicePixelRatio * viewport.visualViewportScale;
  }

  /** The one that scrolls both ways comes last. */
  @computed get panes(): readonly Pane[] {
    const { geometry } = gridDataStore;
    const { size, zoom, currentScroll: scroll, frozenRows, frozenColumns } = scrollStore;
    return layOutPanes({ geometry, frozenRows, frozenColumns, scroll, size, zoom, pixelRatio: this.pixelRatio });
  }

  /** The pane that shows a cell now. */
  getPaneByPath([row, column]: readonly [row: number, column: number]): Pane | undefined {
    return this.panes.find(({ range }) => containsCell(range, row, column));
  }

  /** The pane at a point of the grid on the screen; for one in the headers, the pane beside or below. */
  getPaneByPosition({ x, y }: Point): Pane {
    const [first] = this.panes;
    const [right, below] = [Math.max(x, first!.x), Math.max(y, first!.y)];
    return this.panes.findLast((pane) => right >= pane.x && below >= pane.y)!;
  }

  /** Where a point of the grid on the screen lies on the sheet. In the headers, that is before its first cell. */
  toSheet(point: Point): Point {
    const { x, y, origin } = this.getPaneByPosition(point);
    const [first] = this.panes;
    const { zoom } = scrollStore;
    return {
      x: point.x < first!.x ? point.x / zoom : origin.x + (point.x - x) / zoom,
      y: point.y < first!.y ? point.y / zoom : origin.y + (point.y - y) / zoom,
    };
  }
}

export const panesStore = service(PanesStore);
