import type { ModelTreeNode } from "@zorvy/zizove";
import type {
  Box,
  ColumnLayout,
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

export interface PlacedLine extends Surrounded {
  readonly line: LineLayout;
  /** Where the content of the line begins, and its top. */
  readonly x: number;
  readonly y: number;
}

/** The part of a cell that stands on one page. */
export interface PlacedCell extends Surrounded, Box {}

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
}

const known = new WeakMap<PageLayout, PagePlaces>();

/** Rows that only repeat the head of a table are left out, and the text of a turned cell stands as before it is turned. */
export function placesOn(page: PageLayout): PagePlaces {
  let places = known.get(page);
  if (!places) known.set(page, (places = findPlaces(page)));
  return places;
}

function findPlaces(page: PageLayout): PagePlaces {
  const lines = new Map<ModelTreeNode, PlacedLine[]>();
  const cells = new Map<ModelTreeNode, PlacedCell[]>();
  const tables: PlacedTable[] = [];

  function addFlow(flow: FlowLayout, left: number, top: number, column?: ColumnLayout): void {
    const container = { x: left + flow.x, y: top + flow.y, width: flow.width, height: flow.height };
    const around = { page, column, container };
    for (const block of flow.blocks) {
      const [x, y] = [container.x + block.x, container.y + block.y];
      if (block.kind === "paragraph") {
        addParagraph(block, x, y, around);
        continue;
      }
      tables.push({ ...around, layout: block, x, y });
      for (const row of block.rows) {
        for (const { node, width, height, content, ...cell } of row.isRepeated ? [] : row.cells) {
          const placed = { ...around, x: x + cell.x, y: y + row.y + cell.y, width, height };
          listOf(cells, node).push(placed);
          addFlow(content, placed.x, placed.y, column);
        }
      }
    }
  }

  function addParagraph(paragraph: ParagraphLayout, x: number, y: number, around: Surrounded): void {
    const placed = listOf(lines, paragraph.node);
    for (const line of paragraph.lines) {
      placed.push({ ...around, line, x: x + line.x, y });
      y += line.height;
    }
  }

  for (const column of page.columns) addFlow(column, 0, 0, column);
  for (const flow of [page.header, page.footer, page.notes, page.endnotes]) if (flow) addFlow(flow, 0, 0);
  for (const { content, x, y } of page.floats) if (content) addFlow(content, x, y);
  return { lines, cells, tables };
}

/** The list under a key, which is begun if there is none. */
export function listOf<Key, T>(lists: Map<Key, T[]>, key: Key): T[] {
  let list = lists.get(key);
  if (!list) lists.set(key, (list = []));
  return list;
}
