import type { ModelTreeNode, TableCellNode, TableNode, TableRowNode } from "@zorvy/zizove";
import type { LayoutChanges } from "../document/LayoutChanges.ts";
import type { ParagraphCache } from "../paragraph/ParagraphCache.ts";
import { type CellFrame, findCellFrames } from "./cellFrame.ts";
import { findCellNeed, MAX_SAMPLED_ROWS } from "./columnWidths.ts";
import type { ContentWidthRange } from "./findCellWidthRange.ts";
import { findTableGeometry, type TableGeometry } from "./TableGeometry.ts";

/** The properties of a region that determine the width of a table. */
interface TableRegion {
  readonly width: number;
  /** The number of nested cells around the region, or `undefined`. */
  readonly cellDepth?: number;
}

/** The parts of a table that a page has read. Changes in other rows don't affect the page. */
interface ReadTable {
  readonly table: TableNode;
  readonly style: object;
  readonly matrix: TableNode["effectiveMatrix"];
  /** By the width of the column. */
  readonly geometries: Map<number, TableGeometry>;
  /** By their index in the table; `undefined` after the last row. */
  readonly rows: Map<number, TableRowNode | undefined>;
}

export type TablesOnPage = ReadonlyMap<ModelTreeNode, ReadTable>;

interface CachedTable {
  seen: number;
  /** Represents the table's direct formatting. Replaced whenever that changes. */
  readonly style: { readonly node: object; readonly changedAt: number };
  readonly matrix: TableNode["effectiveMatrix"];
  readonly grid: readonly number[] | undefined;
  /** By the available width. Each is replaced whenever the style, the cells, the grid or its own values change. */
  readonly geometries: Map<number, TableGeometry>;
  /** The available widths whose geometry was calculated after the last change of the sampled rows. */
  readonly current: Set<number>;
  /** The widths for the content of each sampled cell. Replaced whenever the style, the cells or the grid change. */
  readonly needs: Map<TableCellNode, ContentWidthRange>;
}

/** The cells of a row without their content. */
interface RowFrames {
  /** Half the distance between two cells. */
  readonly spacing: number;
  readonly frames: readonly CellFrame[];
}

interface CachedRow extends RowFrames {
  readonly seen: number;
  /**
   * The first and last rows of its cells, which can be other rows for merged cells. These rows and the adjacent ones
   * determine the borders.
   */
  readonly ends: ReadonlySet<number>;
  readonly geometry: TableGeometry;
}

/** Caches data about whole tables, and determines which pages a change affects. */
export class TableCache {
  readonly #cache = new WeakMap<TableNode, CachedTable>();
  /** The formatting that the text of a row inherited from the table when it was last read. */
  readonly #rowFormatting = new WeakMap<TableRowNode, { style: object; parts: number; cells: ModelTreeNode[] }>();
  readonly #rows = new WeakMap<TableRowNode, CachedRow>();
  /** The column widths of tables that were laid out before their first edit. */
  readonly #widthsAsRead = new Map<TableNode, readonly number[]>();
  #read = new Map<ModelTreeNode, ReadTable>();

  constructor(
    readonly changes: LayoutChanges,
    readonly paragraphs: ParagraphCache,
  ) {}

  geometryOf(table: TableNode, { width, cellDepth }: TableRegion): TableGeometry {
    const { geometries, current, matrix, style, needs } = this.#find(table);
    const before = geometries.get(width);
    if (before && current.has(width)) return before;
    for (let index = 0; index < Math.min(matrix.length, MAX_SAMPLED_ROWS); index++)
      this.#trackFormatting(matrix, index, style);
    const needOf = (cell: TableCellNode) => {
      let need = needs.get(cell);
      if (!need) needs.set(cell, (need = findCellNeed(cell, this.paragraphs)));
      return need;
    };
    const found = findTableGeometry(table, width, cellDepth !== undefined, this.changes, needOf);
    const geometry = before && JSON.stringify(before) === JSON.stringify(found) ? before : found;
    geometries.delete(width);
    geometries.set(width, geometry);
    current.add(width);
    if (table.root.isAsRead?.(table)) this.#widthsAsRead.set(table, columnWidthsIn(geometry));
    return geometry;
  }

  /**
   * Returns the widths of the columns in the last layout of the table, or `undefined` if they are the same as before
   * its first edit.
   */
  editedColumnWidthsOf(table: TableNode): readonly number[] | undefined {
    const geometry = [...(this.#cache.get(table)?.geometries.values() ?? [])].at(-1);
    const widths = geometry && columnWidthsIn(geometry);
    const before = this.#findWidthsAsRead(table);
    const isUnchanged =
      widths?.length === before?.length && widths?.every((width, index) => Math.abs(width - before![index]!) < 1);
    return isUnchanged ? undefined : widths;
  }

  /** A table whose deletion was undone is another node with the same id. */
  #findWidthsAsRead(table: TableNode): readonly number[] | undefined {
    const isSame = (known: TableNode) => known.hasId && table.hasId && known._id === table._id;
    const known = this.#widthsAsRead.has(table) ? table : [...this.#widthsAsRead.keys()].find(isSame);
    return known && this.#widthsAsRead.get(known);
  }

  /**
   * Returns the cells of a row. They are cached as long as the geometry and all rows that they depend on are unchanged.
   */
  framesOf(matrix: TableNode["effectiveMatrix"], index: number, geometry: TableGeometry): RowFrames {
    const row = rowAt(matrix, index)!;
    const kept = this.#rows.get(row);
    const isUnchanged = (end: number) => this.#areRowsUnchanged(matrix, end - 1, end + 1, kept!.seen);
    if (kept?.geometry === geometry && [...kept.ends].every(isUnchanged)) return kept;
    const spacing = row.cellSpacing ?? 0;
    const frames = findCellFrames(matrix[index]!, geometry.edges, spacing);
    const ends = new Set([index, ...frames.flatMap(({ firstRow, lastRow }) => [firstRow, lastRow])]);
    const fresh = { seen: this.changes.lastCheck, geometry, spacing, frames, ends };
    this.#rows.set(row, fresh);
    return fresh;
  }

  /** Starts recording the rows that are read, and returns the record. */
  startPage(): TablesOnPage {
    return (this.#read = new Map());
  }

  /**
   * Records that the page reads a row. This includes the adjacent rows, which affect its borders, and the rows of
   * merged cells.
   */
  noteRow(table: TableNode, region: TableRegion, index: number): void {
    const { style } = this.#find(table);
    const matrix = table.effectiveMatrix;
    this.#trackFormatting(matrix, index, style);
    if (region.cellDepth) return;
    let read = this.#read.get(table);
    if (!read) this.#read.set(table, (read = { table, style, matrix, geometries: new Map(), rows: new Map() }));
    read.geometries.set(region.width, this.geometryOf(table, region));
    const note = (index: number) => read.rows.set(index, rowAt(matrix, index));
    for (const near of [index - 1, index, index + 1]) note(near);
    for (const { origin } of matrix[index]!) {
      if (origin.rows === 1) continue;
      note(origin.rowIndex);
      note(origin.rowIndex + origin.rows - 1);
      this.#trackFormatting(matrix, origin.rowIndex, style);
    }
  }

  /** Whether everything that a page has read of a table is unchanged since the timestamp `seen`. */
  areRowsCurrent(read: ReadTable | undefined, seen: number): boolean {
    if (!read || this.#find(read.table).style !== read.style) return false;
    const { table, geometries, rows } = read;
    const matrix = table.effectiveMatrix;
    for (const [index, row] of rows) {
      if (matrix !== read.matrix && rowAt(matrix, index) !== row) return false;
      if (row && this.changes.changedAt(row) > seen) return false;
    }
    return [...geometries].every(([width, before]) => {
      const geometry = this.geometryOf(table, { width });
      return geometry === before || JSON.stringify(geometry) === JSON.stringify(before);
    });
  }

  #find(table: TableNode): CachedTable {
    let kept = this.#cache.get(table);
    if (kept && this.changes.changedAt(table) <= kept.seen) return kept;
    const { styles } = table;
    const isSameStyle = kept?.style.node === styles && kept.style.changedAt === styles.changedAt;
    const style = isSameStyle ? kept!.style : { node: styles, changedAt: styles.changedAt };
    const [matrix, grid] = [table.effectiveMatrix, table.getGrid()];
    const isSameFrame = isSameStyle && kept!.matrix === matrix && kept!.grid === grid;
    if (isSameFrame) this.#forgetChangedRows(kept!);
    else kept = { seen: 0, style, matrix, grid, geometries: new Map(), current: new Set(), needs: new Map() };
    kept!.seen = this.changes.lastCheck;
    this.#cache.set(table, kept!);
    return kept!;
  }

  /** Only the sampled rows affect the column widths, and the row below them can affect their borders. */
  #forgetChangedRows({ matrix, current, needs, seen }: CachedTable): void {
    for (let index = 0; index <= MAX_SAMPLED_ROWS && index < matrix.length; index++) {
      if (this.#areRowsUnchanged(matrix, index, index, seen)) continue;
      current.clear();
      for (const { positionNode } of matrix[index]!) needs.delete(positionNode);
    }
  }

  #areRowsUnchanged(matrix: TableNode["effectiveMatrix"], first: number, last: number, since: number): boolean {
    for (let index = Math.max(0, first); index <= last && index < matrix.length; index++) {
      const row = rowAt(matrix, index);
      if (!row || this.changes.changedAt(row) > since) return false;
    }
    return true;
  }

  /**
   * Marks the text of a row as changed if the formatting that it inherits from the table has changed, for example
   * because the row has become the first one, or a cell the last one.
   */
  #trackFormatting(matrix: TableNode["effectiveMatrix"], index: number, style: object): void {
    const row = rowAt(matrix, index);
    if (!row) return;
    const cells = matrix[index]!.map(({ positionNode }) => positionNode);
    const formatting = { style, parts: row.effectiveCnfStyle, cells };
    const before = this.#rowFormatting.get(row);
    const hasSameCells = before?.cells.length === cells.length && cells.every((cell, at) => cell === before.cells[at]);
    if (hasSameCells && before.style === style && before.parts === formatting.parts) return;
    if (before) this.changes.markWithDescendants(row);
    this.#rowFormatting.set(row, formatting);
  }
}

function columnWidthsIn({ edges }: TableGeometry): number[] {
  return edges.slice(1).map((edge, index) => edge - edges[index]!);
}

function rowAt(matrix: TableNode["effectiveMatrix"], index: number): TableRowNode | undefined {
  return matrix[index]?.[0]?.positionNode.tableRow;
}
