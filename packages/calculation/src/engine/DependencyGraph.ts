import { limitRangeToGrid, type Range, RangeIndex } from "@zorvy/ranges";
import type { Reference } from "../values/Reference.ts";
import { CellIndex } from "./CellIndex.ts";

/** A range that formulas read: one, however many they are. */
interface RangeNode {
  readonly range: Range;
  readonly formulas: number[];
  /** What functions have made of its values. */
  derived: Map<unknown, unknown> | undefined;
  /** The last search that has come here. */
  search: number;
}

/** What formulas read on one sheet. */
interface SheetGraph {
  /** For each cell that is read alone, its last edge plus 1. */
  readonly cells: CellIndex;
  readonly nodes: Map<string, RangeNode>;
  index: RangeIndex<RangeNode> | undefined;
}

/** The cells that a formula fills. */
export type Filled = readonly [sheet: number, range: Range];

/** So many changed cells of a column are looked for one by one among the ranges. */
const FEW_CELLS = 8;

/** Knows which formulas read a cell. Formulas are numbers, and one that is gone stays here until the graph is built anew. */
export class DependencyGraph {
  readonly #sheets: SheetGraph[] = [];
  // The edges of a cell are a chain: each has its formula and the edge before it.
  readonly #edgeFormulas: number[] = [];
  readonly #edgesBefore: number[] = [];
  #search = 0;

  get edgeCount(): number {
    return this.#edgeFormulas.length;
  }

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
      const { formulas } = this.#nodeOf(sheet, limited);
      if (formulas.at(-1) !== formula) formulas.push(formula);
    }
  }

  /** What a function has made of the values of a range, until a formula or a cell in it changes. */
  derived<Thing>(cells: Reference, make: (cells: Reference) => Thing): Thing {
    const node = this.#nodeOf(cells.sheet, cells.range);
    node.derived ??= new Map();
    if (!node.derived.has(make)) node.derived.set(make, make(cells));
    return node.derived.get(make) as Thing;
  }

  /**
   * Finds the formulas that read changed cells, those that read their results, and so on. `take` is asked for each as often as
   * it is found; it answers the cells that the formula fills, or nothing to go no further.
   */
  spread(changed: Iterable<Filled>, take: (formula: number) => Filled | undefined): void {
    this.#search++;
    const found: Filled[] = [...changed];
    const visit = (formula: number) => {
      const filled = take(formula);
      if (filled) found.push(filled);
    };
    for (let at = 0; at < found.length; ) {
      /** The single cells of this round, for the search among the ranges. */
      const columns = new Map<number, number[]>();
      for (; at < found.length; at++) {
        const [sheet, range] = found[at]!;
        const graph = this.#sheets[sheet];
        if (!graph) continue;
        if (range[0] === range[2] && range[1] === range[3]) {
          this.#visitChain(graph.cells.get(range[0], range[1]), visit);
          if (graph.nodes.size === 0) continue;
          const key = sheet * 0x10000 + range[1];
          const rows = columns.get(key);
          if (rows) rows.push(range[0]);
          else columns.set(key, [range[0]]);
        } else {
          graph.cells.walk(range, (edge) => this.#visitChain(edge, visit));
          for (const node of this.#indexOf(graph).search(range)) this.#reach(node, visit);
        }
      }
      for (const [key, rows] of columns) this.#searchRanges(this.#sheets[key >> 16]!, key & 0xffff, rows, visit);
    }
  }

  #visitChain(last: number, visit: (formula: number) => void): void {
    for (let edge = last; edge > 0; edge = this.#edgesBefore[edge - 1]!) visit(this.#edgeFormulas[edge - 1]!);
  }

  #searchRanges(graph: SheetGraph, column: number, rows: number[], visit: (formula: number) => void): void {
    const index = this.#indexOf(graph);
    if (rows.length <= FEW_CELLS) {
      for (const row of rows) {
        for (const node of index.search([row, column, row, column])) this.#reach(node, visit);
      }
      return;
    }
    const sorted = Float64Array.from(rows).sort();
    for (const node of index.search([sorted[0]!, column, sorted.at(-1)!, column])) {
      if (node.search !== this.#search && hasNumberWithin(sorted, node.range[0], node.range[2]))
        this.#reach(node, visit);
    }
  }

  #reach(node: RangeNode, visit: (formula: number) => void): void {
    if (node.search === this.#search) return;
    node.search = this.#search;
    node.derived = undefined;
    for (const formula of node.formulas) visit(formula);
  }

  #sheetGraph(sheet: number): SheetGraph {
    return (this.#sheets[sheet] ??= { cells: new CellIndex(), nodes: new Map(), index: undefined });
  }

  #nodeOf(sheet: number, range: Range): RangeNode {
    const graph = this.#sheetGraph(sheet);
    const key = range.join();
    let node = graph.nodes.get(key);
    if (!node) {
      graph.nodes.set(key, (node = { range, formulas: [], derived: undefined, search: 0 }));
      graph.index?.add(range, node);
    }
    return node;
  }

  /** Made when somebody searches for the first time: all at once is quicker than one by one. */
  #indexOf(graph: SheetGraph): RangeIndex<RangeNode> {
    return (graph.index ??= new RangeIndex([...graph.nodes.values()].map((node) => [node.range, node])));
  }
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
