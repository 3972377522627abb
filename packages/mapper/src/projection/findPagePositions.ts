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

/** The surroundings of an element on its page. All positions are relative to the top left corner of the page. */
export interface ElementSurroundings {
  readonly page: PageLayout;
  /** `undefined` outside the body, such as in headers, notes and frames. */
  readonly column: ColumnLayout | undefined;
  /** The region of the column, cell, header or frame that contains the element, without margins. */
  readonly container: Box;
}

/** A column, a header, a frame or the content of a cell. */
export interface PlacedFlow extends Box {
  /** The lines, and the cells of tables, in text order. */
  readonly parts: readonly PlacedPart[];
  /** The cell with this content. */
  readonly cell: PlacedCell | undefined;
  /** The innermost cell around the flow with rotated text. */
  readonly rotatedCell: PlacedCell | undefined;
}

export type PlacedPart = PlacedLine | PlacedCell;

export interface PlacedLine extends ElementSurroundings {
  readonly line: LineLayout;
  readonly paragraph: ParagraphLayout["node"];
  readonly flow: PlacedFlow;
  /** The start of the line's content, and the top of the line. */
  readonly x: number;
  readonly y: number;
}

/** The part of a cell on one page. */
export interface PlacedCell extends ElementSurroundings, Box, Pick<CellLayout, "node" | "direction"> {
  /** The flow that contains the table. */
  readonly flow: PlacedFlow;
  readonly content: PlacedFlow;
}

/** The part of a table in one region, with its top left corner. */
export interface PlacedTable extends ElementSurroundings {
  readonly layout: TableLayout;
  readonly x: number;
  readonly y: number;
}

/** The positions of the model's nodes on a page, in text order. */
export interface PagePositions {
  /** By paragraph. */
  readonly lines: ReadonlyMap<ModelTreeNode, readonly PlacedLine[]>;
  readonly cells: ReadonlyMap<ModelTreeNode, readonly PlacedCell[]>;
  /** Each table comes before the tables in its cells. */
  readonly tables: readonly PlacedTable[];
  /** The columns, header, footer and notes of the page, and its floats with text. */
  readonly flows: ReadonlyMap<FlowLayout | FloatLayout, PlacedFlow>;
}

const known = new WeakMap<PageLayout, PagePositions>();

/**
 * Returns the positions of the model's nodes on a page. Omits repeated header rows. Positions in a cell with rotated
 * text are those before rotation: `flowBoxToPage` converts them.
 */
export function findPagePositions(page: PageLayout): PagePositions {
  let places = known.get(page);
  if (!places) known.set(page, (places = collectPositions(page)));
  return places;
}

function collectPositions(page: PageLayout): PagePositions {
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
    const flow = { ...container, parts, cell, rotatedCell: cell?.direction ? cell : cell?.flow.rotatedCell };
    for (const block of layout.blocks) {
      const x = container.x + block.x;
      let y = container.y + block.y;
      if (block.kind === "paragraph") {
        const own = getOrAddList(lines, block.node);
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
          // The cell and its content refer to each other.
          const placed = { page, column, container, flow, node, direction, ...box, content: flow as PlacedFlow };
          getOrAddList(cells, node).push(placed);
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

/** Returns the list for a key. Adds an empty one if there is none. */
export function getOrAddList<Key, T>(lists: Map<Key, T[]>, key: Key): T[] {
  let list = lists.get(key);
  if (!list) lists.set(key, (list = []));
  return list;
}
