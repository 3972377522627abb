import { type Point, viewport } from "@zorvy/graphics";
import { layOutPanes, type Pane } from "@zorvy/grid";
import { containsCell } from "@zorvy/ranges";
import { computed, service } from "@zorvy/signals";
import { gridDataStore } from "./GridDataStore.ts";
import { scrollStore } from "./ScrollStore.ts";

/** The panes of the grid, which scroll separately. */
export class PanesStore {
  /** Screen pixels per CSS pixel. */
  get pixelRatio(): number {
    return viewport.devicePixelRatio * viewport.visualViewportScale;
  }

  /** The pane that scrolls in both directions comes last. */
  @computed get panes(): readonly Pane[] {
    const { geometry } = gridDataStore;
    const { size, zoom, currentScroll: scroll, frozenRows, frozenColumns } = scrollStore;
    return layOutPanes({ geometry, frozenRows, frozenColumns, scroll, size, zoom, pixelRatio: this.pixelRatio });
  }

  /** Returns the pane in which a cell is visible. */
  getPaneByPath([row, column]: readonly [row: number, column: number]): Pane | undefined {
    return this.panes.find(({ range }) => containsCell(range, row, column));
  }

  /** Returns the pane at a point of the grid. For a point in the headers, it is the adjacent pane. */
  getPaneByPosition({ x, y }: Point): Pane {
    const [first] = this.panes;
    const [right, below] = [Math.max(x, first!.x), Math.max(y, first!.y)];
    return this.panes.findLast((pane) => right >= pane.x && below >= pane.y)!;
  }

  /** Converts a point of the grid on the screen to the sheet. Points in the headers are before the first cell. */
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
