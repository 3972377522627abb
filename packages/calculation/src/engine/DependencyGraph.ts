import { limitRangeToGrid, type Range, RangeIndex } from "@zorvy/ranges";
import type { Task } from "@zorvy/utils";
import type { Reference } from "../values/Reference.ts";
import { CellIndex } from "./CellIndex.ts";
import type { FormulaTable } from "./FormulaTable.ts";

/** A range that is read by one or more formulas. */
interface RangeNode {
  readonly range: Range;
  formulas: number[];
  /** The results of `derived` for this range. */
  derived: Map<unknown, unknown> | undefined;
  /** The last search that has visited this range. */
  search: number;
}

/** The cells and ranges of a sheet that formulas read. */
interface SheetGraph {
  /** For each individually referenced cell, the number of its last edge plus 1. */
  readonly cells: CellIndex;
  readonly nodes: Map<string, RangeNode>;
  /** All ranges in the order in which they were added. Each search adds more of them to the index. */
  readonly ranges: RangeNode[];
  readonly index: RangeIndex<RangeNode>;
  indexed: number;
}

/** A range on a sheet. */
export type SheetRange = readonly [sheet: number, range: Range];

/** Up to this many changed cells of a column, the ranges are searched for each cell separately. */
const FEW_CELLS = 8;

/** Ranges that can be added to an index within a millisecond or two. */
const PORTION = 2000;

/**
 * Finds the formulas that read a cell. Formulas are identified by numbers. Removed ones stay in the graph until it is
 * rebuilt.
 */
export class DependencyGraph {
  readonly #sheets: SheetGraph[] = [];
  // The edges of a cell form a linked list: each has its formula and the previous edge.
  readonly #edgeFormulas: number[] = [];
  readonly #edgesBefore: number[] = [];
  readonly #followed = new Map<number, Set<string>>();
  #search = 0;

  constructor(private readonly table: FormulaTable) {}

  addCell(formula: number, sheet: number, row: number, column: number): void {
    const { cells } = this.#sheetGraph(sheet);
    this.#edgesBefore.push(cells.get(row, column));
    cells.set(row, column, this.#edgeFormulas.push(formula));
  }

  addRange(formula: number, sheet: number, range: Range): void {
    const limited = limitRangeToGrid(range);
    if (limited[0] === limited[2] && limited[1] === limited[3]) {
      this.addCell(formula, sheet, limited[0], limited[1]);
    } else {
      const node = this.#nodeOf(sheet, limited);
      // Most ranges have one reader, and pushing to an empty array would allocate space for many.
      if (node.formulas.length === 0) node.formulas = [formula];
      else if (node.formulas.at(-1) !== formula) node.formulas.push(formula);
    }
  }

  /** Adds cells that a formula has determined during its calculation. Usually, they are the same each time. */
  follow(formula: number, sheet: number, range: Range): void {
    const followed = this.#followed.get(formula) ?? new Set();
    const key = `${sheet},${range.join()}`;
    if (followed.has(key)) return;
    this.#followed.set(formula, followed.add(key));
    this.addRange(formula, sheet, range);
  }

  /** Returns the cached result of `make` for a range. The cache is cleared when a cell in the range changes. */
  derived<Thing>(cells: Reference, make: (cells: Reference) => Thing): Thing {
    const node = this.#nodeOf(cells.sheet, cells.range);
    node.derived ??= new Map();
    if (!node.derived.has(make)) node.derived.set(make, make(cells));
    return node.derived.get(make) as Thing;
  }

  /** Adds all ranges to their indexes. Should be completed before a `spread` with many cells. */
  *prepare(): Task<void> {
    for (const graph of this.#sheets) {
      while (graph && graph.indexed < graph.ranges.length) {
        indexMore(graph);
        yield;
      }
    }
  }

  /**
   * Finds all formulas that depend on changed cells or formulas, directly or indirectly. `take` is called for
   * each, possibly repeatedly, and returns whether to search for its readers, too.
   */
  spread(changed: readonly SheetRange[], take: (formula: number) => boolean, formulas: readonly number[] = []): void {
    this.#search++;
    const { table } = this;
    const found: number[] = formulas.slice();
    const visit = (formula: number) => {
      if (take(formula)) found.push(formula);
    };
    /** The changed rows of each column, to search for ranges later. */
    let columns = new Map<number, number[]>();
    const visitCell = (sheet: number, row: number, column: number) => {
      const graph = this.#sheets[sheet];
      if (!graph) return;
      this.#visitChain(graph.cells.get(row, column), visit);
      if (graph.nodes.size === 0) return;
      const key = sheet * 0x10000 + column;
      const rows = columns.get(key);
      if (rows) rows.push(row);
      else columns.set(key, [row]);
    };
    const visitArea = ([sheet, range]: SheetRange) => {
      if (range[0] === range[2] && range[1] === range[3]) return visitCell(sheet, range[0], range[1]);
      const graph = this.#sheets[sheet];
      graph?.cells.walk(range, (edge) => this.#visitChain(edge, visit));
      for (const node of graph ? this.#newNodesIn(graph, range) : []) this.#reach(node, visit);
    };
    changed.forEach(visitArea);
    for (let at = 0; at < found.length || columns.size > 0; ) {
      for (; at < found.length; at++) {
        const formula = found[at]!;
        const array = table.arrays.get(formula);
        if (array) visitArea([table.sheets[formula]!, array.range]);
        else visitCell(table.sheets[formula]!, table.rows[formula]!, table.columns[formula]!);
      }
      const searched = columns;
      columns = new Map();
      for (const [key, rows] of searched) {
        this.#searchRanges(this.#sheets[Math.floor(key / 0x10000)]!, key % 0x10000, rows, visit);
      }
    }
  }

  #visitChain(last: number, visit: (formula: number) => void): void {
    for (let edge = last; edge > 0; edge = this.#edgesBefore[edge - 1]!) visit(this.#edgeFormulas[edge - 1]!);
  }

  #searchRanges(graph: SheetGraph, column: number, rows: number[], visit: (formula: number) => void): void {
    if (rows.length <= FEW_CELLS) {
      for (const row of rows) {
        for (const node of this.#newNodesIn(graph, [row, column, row, column])) this.#reach(node, visit);
      }
      return;
    }
    const sorted = Float64Array.from(rows).sort();
    for (const node of this.#newNodesIn(graph, [sorted[0]!, column, sorted.at(-1)!, column])) {
      if (hasNumberWithin(sorted, node.range[0], node.range[2])) this.#reach(node, visit);
    }
  }

  /**
   * Returns the ranges that intersect an area and haven't been visited by this search, in the order in which they were
   * added.
   */
  #newNodesIn(graph: SheetGraph, area: Range): RangeNode[] {
    indexMore(graph);
    const { ranges, index } = graph;
    const isNew = (node: RangeNode) => node.search !== this.#search;
    const found = index.search(area, isNew);
    const [top, left, bottom, right] = limitRangeToGrid(area);
    for (let at = graph.indexed; at < ranges.length; at++) {
      const { range } = ranges[at]!;
      if (range[0] <= bottom && range[2] >= top && range[1] <= right && range[3] >= left && isNew(ranges[at]!))
        found.push(ranges[at]!);
    }
    return found;
  }

  #reach(node: RangeNode, visit: (formula: number) => void): void {
    node.search = this.#search;
    node.derived = undefined;
    for (const formula of node.formulas) visit(formula);
  }

  #sheetGraph(sheet: number): SheetGraph {
    return (this.#sheets[sheet] ??= {
      cells: new CellIndex(),
      nodes: new Map(),
      ranges: [],
      index: new RangeIndex(),
      indexed: 0,
    });
  }

  #nodeOf(sheet: number, range: Range): RangeNode {
    const graph = this.#sheetGraph(sheet);
    const key = range.join();
    let node = graph.nodes.get(key);
    if (!node) {
      graph.nodes.set(key, (node = { range, formulas: [], derived: undefined, search: 0 }));
      graph.ranges.push(node);
    }
    return node;
  }
}

/**
 * Adding many ranges at once is faster than one by one, but adding all would delay the first edit of a large workbook.
 */
function indexMore(graph: SheetGraph): void {
  const { ranges, index, indexed } = graph;
  if (indexed === ranges.length) return;
  graph.indexed = Math.min(indexed + PORTION, ranges.length);
  index.addAll(ranges.slice(indexed, graph.indexed).map((node) => [node.range, node]));
}

function hasNumberWithin(sorted: Float64Array, first: number, last: number): boolean {
  let low = 0;
  let high = sorted.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (sorted[middle]! < first) low = middle + 1;
    else high = middle;
  }
  return low < sorted.length && sorted[low]! <= last;
}
