/*
 * Checks `CellStore` against results that are written out or computed by simpler means. Short
 * tests cover single cells, refused positions and changes made during a walk. The long test makes
 * the same pseudo-random changes in a store and in a plain map, and `expectSame` compares what the
 * store's reading methods return with what follows from the map. Forks, slices and earlier stores
 * are kept with maps of their own and compared after the last change, so that a change leaking
 * through shared blocks shows up.
 */
import {
  cellText,
  containsCell,
  limitRangeToGrid,
  MAX_COLUMNS,
  MAX_ROWS,
  type Range,
  WHOLE_SHEET,
} from "@zorvy/ranges";
import { runToEnd } from "@zorvy/utils";
import { expect, test } from "vitest";
import { CellKind, type Cells, type RowProperties } from "../model/Cells.ts";
import type { CellNode } from "../model/PartNode.ts";
import { packCells, unpackCells } from "../packing/packCells.ts";
import { CellStore } from "./CellStore.ts";

const run = { t: { v_: "bold" }, rPr: { b: true } };

// After the node come the results of `kindAt`, `numberAt` and `textAt`. An empty shared string or
// the unknown type `later` reads as a blank cell, yet the node must come back whole. `toEqual`
// tells -0 from 0, so a block may not treat the two alike.
test.each<[CellNode, CellKind, number, string?]>([
  [{ s: 0 }, CellKind.Blank, 0],
  [{ t: "s", f: { v_: "A1" }, v: { v_: "" } }, CellKind.Blank, 0],
  [{ t: "n", v: { v_: "-0" }, s: 70_000 }, CellKind.Number, -0],
  [{ v: { v_: "0.30000000000000004" }, cm: 1, spillRoot: "A1" }, CellKind.Number, 0.1 + 0.2],
  [{ t: "b", v: { v_: "1" } }, CellKind.Boolean, 1],
  [{ t: "s", v: { v_: "12" } }, CellKind.SharedString, 12],
  [{ t: "str", v: { v_: "" } }, CellKind.Text, 0, ""],
  [{ t: "e", v: { v_: "#N/A" } }, CellKind.Error, 0, "#N/A"],
  [{ t: "d", v: { v_: "2024-02-29" } }, CellKind.Date, 0, "2024-02-29"],
  [{ t: "inlineStr", is: { t: { v_: "plain" }, r: [], rPh: [] } }, CellKind.InlineString, 0, "plain"],
  [{ t: "inlineStr", is: { r: [run, run], rPh: [] } }, CellKind.InlineString, 0, "boldbold"],
  [{ t: "inlineStr", v: { v_: "odd" } }, CellKind.InlineString, 0, "odd"],
  [{ t: "later", v: { v_: "7" } }, CellKind.Blank, 0],
])("%j is returned as it was set", (cell, kind, number, text) => {
  const store = new CellStore();
  store.setCell(MAX_ROWS - 1, MAX_COLUMNS - 1, cell);
  const place = [MAX_ROWS - 1, MAX_COLUMNS - 1] as const;
  expect(store.cell(...place)).toEqual({ ...cell, r: "XFD1048576" });
  expect([store.kindAt(...place), store.numberAt(...place), store.textAt(...place)]).toEqual([kind, number, text]);
});

test("a position outside the sheet is refused", () => {
  for (const [row, col] of [
    [-1, 0],
    [MAX_ROWS, 0],
    [0, MAX_COLUMNS],
    [0.5, 0],
    [Number.NaN, 0],
  ] as const) {
    expect(() => new CellStore().setCell(row, col, {})).toThrow("No sheet has a cell");
  }
});

test("a walk visits the cells as they were when it began", () => {
  const store = new CellStore();
  for (const row of [0, 1, 2]) store.setStyle(row, 0, row);
  const seen: number[] = [];
  let fork: Cells | undefined;
  store.walk(WHOLE_SHEET, (row) => {
    seen.push(row);
    // The first visit deletes row 1 and adds row 3, but the walk still reports rows 0, 1 and 2.
    store.setCell(row + 1, 0, undefined);
    store.setStyle(row + 3, 0, 9);
  });
  // A fork made by a visitor must keep the store from taking back its owner token after the walk.
  // Otherwise `setStyle` would write 5 into a block that the fork shares.
  store.walk(WHOLE_SHEET, () => void (fork = CellStore.fork(store)));
  store.setStyle(0, 0, 5);
  expect([seen, fork?.styleAt(0, 0)]).toEqual([[0, 1, 2], 0]);
});

/** A simple model of the store's content. Row properties are stored in the column before the first. */
type Plain = Map<number, CellNode | RowProperties>;
/**
 * Keys sort by row, with the properties (column -1) before the cells: row 2 has the key 32,770 for
 * its properties and 32,771 for its first cell.
 */
const keyOf = (row: number, col: number) => row * (MAX_COLUMNS + 1) + col + 1;
const placeOf = (key: number) => [Math.floor(key / (MAX_COLUMNS + 1)), (key % (MAX_COLUMNS + 1)) - 1] as const;
/**
 * Row properties belong to a range only if it covers whole rows, which a left column of -1 says.
 */
const holds = (range: Range, row: number, col: number) =>
  col < 0 ? range[1] < 0 && containsCell(range, row, 0) : containsCell(range, row, col);

function moved(plain: Plain, range: Range, axis: 0 | 1, sign: 1 | -1): Plain {
  const limited = limitRangeToGrid(range);
  const [first, last] = [limited[axis], limited[axis + 2]!];
  const result: Plain = new Map();
  for (const [key, value] of plain) {
    const place: [number, number] = [...placeOf(key)];
    // Replaces the coordinate on the moving axis by the first one of the range, so that cells
    // behind the range count as well. Row properties don't move sideways.
    const isInLine = axis === 0 ? holds(range, first, place[1]) : place[1] >= 0 && holds(range, place[0], first);
    if (isInLine && place[axis] >= first) {
      if (sign < 0 && place[axis] <= last) continue;
      // Removing rows 4 to 6 moves row 7 by -3 to row 4.
      place[axis] += sign * (last - first + 1);
    }
    if (place[0] < MAX_ROWS && place[1] < MAX_COLUMNS) result.set(keyOf(...place), value);
  }
  return result;
}

function expectSame(cells: Cells, plain: Plain, range: Range): void {
  const keys = [...plain.keys()].sort((a, b) => a - b);
  const written = cells.toJSON().row.flatMap(({ r, c, ...rest }) => [...(rest.ht ? [{ r, ...rest }] : []), ...c]);
  const wanted = keys.map((key) => {
    const [row, col] = placeOf(key);
    return { r: col < 0 ? row + 1 : cellText(row, col), ...plain.get(key) };
  });
  // With a list as its second argument, `JSON.stringify` writes these properties in this order at
  // any depth, so both sides are spelled alike.
  const spell = (record: object) => JSON.stringify(record, ["r", "s", "t", "v", "f", "v_", "vm", "ht"]);
  expect(written.map(spell).join()).toBe(wanted.map(spell).join());

  const places = keys.map(placeOf).filter(([, col]) => col >= 0);
  for (const byColumns of [false, true]) {
    // The places are already in row order, and the stable sort by column keeps that order within a
    // column.
    const inRange = places.filter((place) => holds(range, ...place)).sort((a, b) => (byColumns ? a[1] - b[1] : 0));
    for (const backwards of [false, true]) {
      const seen: number[][] = [];
      // `push` returns the new length, so the visitor stops the walk at its 500th cell, which
      // `slice(0, 500)` mirrors.
      cells.walk(range, (row, col) => seen.push([row, col]) === 500, { byColumns, backwards });
      expect(seen.join(" ")).toBe((backwards ? inRange.toReversed() : inRange).slice(0, 500).join(" "));
    }
  }
  const numbers: number[] = [];
  const add = (row: number, col: number) => {
    if (cells.kindAt(row, col) === CellKind.Number) numbers.push(cells.numberAt(row, col));
  };
  cells.walk(range, add, { byColumns: true });
  expect(cells.numbersIn([range]).join()).toBe(numbers.join());
  // Gives the runs of formulas the signature of the other walks. A run can have gaps, which are
  // skipped.
  const walkRuns: typeof cells.walkFormulas = (visit) => {
    for (const { row, col, formulas } of cells.consecutiveFormulas()) {
      formulas.forEach((formula, at) => void (formula && visit(row + at, col, formula)));
    }
  };
  for (const [walk, type] of [
    [cells.walkFormulas, /./],
    [walkRuns, /./],
    [cells.walkArrayFormulas, /array/],
  ] as const) {
    const found: number[] = [];
    walk.call(cells, (row, col) => found.push(keyOf(row, col)));
    const formulas = keys.filter((key) => type.test((plain.get(key) as CellNode).f?.t ?? ""));
    expect(found.sort((a, b) => a - b).join()).toBe(formulas.join());
  }
  const values = [...plain.values()] as CellNode[];
  const highest = (indexes: number[]) => indexes.reduce((a, b) => Math.max(a, b), -1);
  expect(cells.highestStyle).toBe(highest(values.map(({ s }) => s ?? -1)));
  expect(cells.highestString).toBe(highest(values.map(({ t, v }) => (t === "s" ? Number(v!.v_) : -1))));
  const cols = places.map(([, col]) => col).sort((a, b) => a - b);
  // The first and last place give the rows, while the columns need a sort of their own. Both sides
  // are `undefined` for an empty sheet.
  expect(cells.usedArea).toEqual(places[0] && [places[0][0], cols[0], places.at(-1)![0], cols.at(-1)]);
}

test.each([1, 2, 3, 4])(
  "random changes with seed %i have the same result as in a map, and don't affect forks and slices",
  (seed) => {
    // A seed repeats the same changes, so that a failure can be reproduced. Each call overwrites
    // `seed`, so the origin has to be chosen before the first one.
    const random = (count: number) => (seed = (seed * 48_271) % 2_147_483_647) % count;
    // Half of the tests use the last rows, where cells are pushed off the sheet.
    const origin = seed % 2 ? 0 : MAX_ROWS - 2500;
    // About one range in ten covers a whole column and two cover whole rows, with -1 for the open
    // sides. Heights of up to 1500 rows exceed a block of 1024.
    const randomRange = (): Range => {
      const [top, left] = [origin + random(2500), random(4)];
      const bottom = Math.min(top + random([3, 40, 1500][random(3)]!), MAX_ROWS - 1);
      const form = random(10);
      return form === 0
        ? [-1, left, -1, left]
        : form < 3
          ? [top, -1, bottom, -1]
          : [top, left, bottom, left + random(2)];
    };
    const randomCell = (): CellNode => {
      const v = { v_: `${random(9)}` };
      return [
        { v },
        { s: random(9) },
        { t: "str", v },
        { v, f: { ...v, t: random(99) ? "normal" : "array" } },
        { t: "s", v, vm: 1 },
      ][random(5)]!;
    };
    let store = new CellStore();
    let plain: Plain = new Map();
    const kept: [Cells, Plain][] = [[new CellStore(), new Map()]];

    for (let step = 0; step < 150; step++) {
      const range = randomRange();
      // Open sides become the origin for rows and 0 for columns, so with a whole column the
      // changes to single cells touch one row.
      const [top, left, bottom] = range.map((line, at) => (line >= 0 ? line : at % 2 ? 0 : origin)) as [
        number,
        number,
        number,
      ];
      // In one step of three, only about one row in 30 stays, which leaves gaps around the 32 rows
      // that a block can bridge. Reversed rows exercise the joining of blocks.
      const rows = Array.from({ length: bottom - top + 1 }, (_, at) => top + at).filter(() => step % 3 || !random(30));
      if (random(2)) rows.reverse();
      const kind = random(12);
      if (kind < 5) {
        for (const row of rows) {
          const [key, cell] = [keyOf(row, kind === 4 ? -1 : left), randomCell()];
          if (kind === 4) store.setRowProperties(row, { ht: step + 1 });
          else if (kind === 3) store.setStyle(row, left, step);
          else store.setCell(row, left, kind === 2 ? undefined : cell);
          if (kind === 2) plain.delete(key);
          else plain.set(key, kind === 4 ? { ht: step + 1 } : kind === 3 ? { ...plain.get(key), s: step } : cell);
        }
      } else if (kind === 5) {
        store.clear(range);
        plain = new Map([...plain].filter(([key]) => placeOf(key)[1] < 0 || !holds(range, ...placeOf(key))));
      } else if (kind < 8) {
        // Whole columns are moved sideways and whole rows up or down; other ranges do either.
        const axis = range[0] < 0 ? 1 : range[1] < 0 ? 0 : (random(2) as 0 | 1);
        if (kind === 6) store.insert(range, axis ? "right" : "down");
        else store.remove(range, axis ? "left" : "up");
        plain = moved(plain, range, axis, kind === 6 ? 1 : -1);
      } else if (kind === 8)
        kept.push([store.slice(range), new Map([...plain].filter(([key]) => holds(range, ...placeOf(key))))]);
      else if (kind === 9) {
        const [cells, other] = kept[random(kept.length)]!;
        store.merge(cells);
        plain = new Map([...plain, ...other]);
      } else {
        const fork = CellStore.fork(store);
        // Kind 10 keeps the fork and goes on with the original, kind 11 does the reverse, so
        // changes on both sides are covered.
        kept.push([kind === 10 ? fork : store, new Map(plain)]);
        if (kind === 11) store = fork;
      }
      if (step % 5 === 0) expectSame(store, plain, randomRange());
    }
    for (const [cells, other] of kept) expectSame(cells, other, randomRange());
    expectSame(runToEnd(unpackCells(runToEnd(packCells(store)))), plain, randomRange());

    const copy = CellStore.fromRows(JSON.parse(JSON.stringify(store)).row);
    expect(copy.equals(store)).toBe(true);
    copy.setFormula(origin + 7, 1, { v_: "new" });
    // The change may add a cell that `store` lacks, so both directions must notice it.
    expect([copy.equals(store), store.equals(copy)]).toEqual([false, false]);
  },
);
