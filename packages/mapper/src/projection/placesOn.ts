import type { Box } from "@zorvy/graphics";
import type { ModelTreeNode } from "@zorvy/zizove";
import type {
  CellLayout,
  ColumnLayout,
  FloatLayout,
  FlowLayout,
  LineLayout,
  PageLayout,
  ParagraphLayout,
  TableLayout,
} from "../layout/PageLayout.ts";

/** Where something stands on its page. All places count from the page's corner. */
export interface Surrounded {
  readonly page: PageLayout;
  /** Nothing outside the text of the sections: in headers, notes and frames. */
  readonly column: ColumnLayout | undefined;
  /** The room between the margins of the column, cell, header or frame that holds it. */
  readonly container: Box;
}

/** A column, a header, a frame or the content of a cell. */
export interface PlacedFlow extends Box {
  /** Its lines and the cells of its tables, in the order of the text. */
  readonly parts: readonly PlacedPart[];
  /** The cell whose content it is. */
  readonly cell: PlacedCell | undefined;
  /** The nearest cell around it whose text is turned. */
  readonly turned: PlacedCell | undefined;
}

export type PlacedPart = PlacedLine | PlacedCell;

export interface PlacedLine extends Surrounded {
  readonly line: LineLayout;
  readonly paragraph: ParagraphLayout["node"];
  readonly flow: PlacedFlow;
  /** Where the content of the line begins, and its top. */
  readonly x: number;
  readonly y: number;
}

/** The part of a cell that stands on one page. */
export interface PlacedCell extends Surrounded, Box, Pick<CellLayout, "node" | "direction"> {
  /** What its table stands in. */
  readonly flow: PlacedFlow;
  readonly content: PlacedFlow;
}

/** The part of a table that stands in one place, with its corner. */
export interface PlacedTable extends Surrounded {
  readonly layout: TableLayout;
  readonly x: number;
  readonly y: number;
}

/** What of the model stands on a page, in the order of the text. */
export interface PagePlaces {
  /** By their paragraphs. */
  readonly lines: ReadonlyMap<ModelTreeNode, readonly PlacedLine[]>;
  readonly cells: ReadonlyMap<ModelTreeNode, readonly PlacedCell[]>;
  /** Each before those in its cells. */
  readonly tables: readonly PlacedTable[];
  /** The columns, header, footer and notes of the page, and its floats that hold text. */
  readonly flows: ReadonlyMap<FlowLayout | FloatLayout, PlacedFlow>;
}

const known = new WeakMap<PageLayout, PagePlaces>();

/**
 * Rows that only repeat the head of a table are left out. What is in a turned cell stands as before it is turned:
 * `turnBox` tells where it shows.
 */
export function placesOn(page: PageLayout): PagePlaces {
  let places = known.get(page);
  if (!places) known.set(page, (places = findPlaces(page)));
  return places;
}

function findPlaces(page: PageLayout): PagePlaces {
  const lines = new Map<ModelTreeNode, PlacedLine[]>();
  const cells = new Map<ModelTreeNode, PlacedCell[]>();
  const tables: PlacedTable[] = [];

  function addFlow(
    layout: FlowLayout,
    left: number,
    top: number,
    column?: ColumnLayout,
    cell?: PlacedCell,
  ): PlacedFlow {
    const container = { x: left + layout.x, y: top + layout.y, width: layout.width, height: layout.height };
    const parts: PlacedPart[] = [];
    const flow = { ...container, parts, cell, turned: cell?.direction ? cell : cell?.flow.turned };
    for (const block of layout.blocks) {
      const x = container.x + block.x;
      let y = container.y + block.y;
      if (block.kind === "paragraph") {
        const own = listOf(lines, block.node);
        for (const line of block.lines) {
          const placed = { page, column, container, flow, paragraph: block.node, line, x: x + line.x, y };
          own.push(placed);
          parts.push(placed);
          y += line.height;
        }
        continue;
      }
      tables.push({ page, column, container, layout: block, x, y });
      for (const row of block.rows) {
        for (const { node, direction, width, height, content, ...corner } of row.isRepeated ? [] : row.cells) {
          const box = { x: x + corner.x, y: y + row.y + corner.y, width, height };
          // The cell and its content know each other.
          const placed = { page, column, container, flow, node, direction, ...box, content: flow as PlacedFlow };
          listOf(cells, node).push(placed);
          parts.push(placed);
          placed.content = addFlow(content, box.x, box.y, column, placed);
        }
      }
    }
    return flow;
  }

  const flows = new Map<FlowLayout | FloatLayout, PlacedFlow>();
  for (const column of page.columns) flows.set(column, addFlow(column, 0, 0, column));
  for (const flow of [page.header, page.footer, page.notes, page.endnotes])
    if (flow) flows.set(flow, addFlow(flow, 0, 0));
  for (const float of page.floats) if (float.content) flows.set(float, addFlow(float.content, float.x, float.y));
  return { lines, cells, tables, flows };
}

/** The list under a key, which is begun if there is none. */
export function listOf<Key, T>(lists: Map<Key, T[]>, key: Key): T[] {
  let list = lists.get(key);
  if (!list) lists.set(key, (list = []));
  return list;
}
