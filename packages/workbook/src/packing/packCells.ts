import { stopCounter, type Task } from "@zorvy/utils";
import { CellBlock, isArrayFormula, OPTIONAL_TABLES } from "../cells/CellBlock.ts";
import { CellColumn } from "../cells/CellColumn.ts";
import { CellStore } from "../cells/CellStore.ts";
import type { Cells } from "../model/Cells.ts";
import { fromJsonFrame, joinFrames, splitFrames, toJsonFrame } from "./frames.ts";

/** A block is encoded as three frames: this head, its tags and its numbers. */
type BlockHead = {
  /** -1 for row properties. */
  readonly col: number;
  readonly start: number;
} & { [Name in (typeof OPTIONAL_TABLES)[number]]?: SideTable };

/**
 * Each distinct item once, so that shared objects stay shared. `places` counts from 1, and 0 means that there is no
 * item.
 */
type SideTable = readonly [items: unknown[], places: number[]];

const BLOCKS_PER_STEP = 8;

/** Encodes the cells of a sheet as a buffer for another process of this program. */
export function* packCells(cells: Cells): Task<Uint8Array> {
  const { columns, rows } = CellStore.partsOf(cells);
  function* frames() {
    for (const [at, column] of [rows, ...columns].entries()) {
      for (const [index, block] of column?.blocks.entries() ?? []) {
        const head: BlockHead = { col: at - 1, start: column!.starts[index]! };
        for (const name of OPTIONAL_TABLES) if (block[name]) head[name] = toSideTable(block[name]);
        yield toJsonFrame(head);
        yield new Uint8Array(block.tags.buffer, 0, block.length * Uint32Array.BYTES_PER_ELEMENT);
        yield new Uint8Array(block.numbers?.slice(0, block.length).buffer ?? new ArrayBuffer(0));
      }
    }
  }
  return yield* joinFrames(frames());
}

/** The reverse of `packCells`. The store doesn't use the buffer afterwards. */
export function* unpackCells(bytes: Uint8Array): Task<CellStore> {
  const columns: (CellColumn | undefined)[] = [];
  const frames = splitFrames(bytes);
  const nextBuffer = () => new Uint8Array(frames.next().value!).buffer;
  const counter = stopCounter(BLOCKS_PER_STEP);
  for (const frame of frames) {
    const head: BlockHead = fromJsonFrame(frame);
    const block = new CellBlock(undefined, new Uint32Array(nextBuffer()));
    const numbers = nextBuffer();
    block.length = block.tags.length;
    if (numbers.byteLength > 0) block.numbers = new Float64Array(numbers);
    for (const name of OPTIONAL_TABLES) if (head[name]) block[name] = fromSideTable(head[name]);
    block.mayHaveArrays = block.formulas?.some(isArrayFormula) ?? false;
    const column = (columns[head.col + 1] ??= new CellColumn({}));
    column.starts.push(head.start);
    column.blocks.push(block);
    if (counter.incStopCounter()) yield;
  }
  const [rows, ...others] = columns;
  return CellStore.fromParts({ columns: others, rows });
}

function toSideTable(table: readonly unknown[]): SideTable {
  const known = new Map<unknown, number>([[undefined, 0]]);
  const places = Array.from(table, (item) => known.get(item) ?? known.set(item, known.size).size - 1);
  return [[...known.keys()].slice(1), places];
}

function fromSideTable([items, places]: SideTable): any[] {
  return places.map((place) => (place === 0 ? undefined : items[place - 1]));
}
