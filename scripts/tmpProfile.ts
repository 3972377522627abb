/*
 * Measures how long it takes to type into a cell of a large workbook and to undo that, and prints
 * the first five times and the median in milliseconds.
 */
import { applyBundle } from "@zorvy/instructions";
import { commit, largeWorkbook } from "../packages/sheet-operations/src/testing/largeWorkbook.ts";
import { setCellValueWithType } from "../packages/sheet-operations/src/values/setCellValues.ts";

const model = await largeWorkbook();
let n = 0;
/**
 * The counter makes each typed text a new one.
 */
const type = (context: any) => setCellValueWithType(context, [0, 25_000, 2], `New ${n++}`);
const time = (name: string, run: () => unknown, rounds = 5) => {
  const times: number[] = [];
  for (let i = 0; i < rounds; i++) {
    globalThis.gc?.();
    const s = performance.now();
    run();
    times.push(performance.now() - s);
  }
  // The arguments are evaluated in order, so the first five times are copied before sort reorders
  // the array. The median of 5 rounds is at index 2; for 100 rounds, index 50 is the upper of the
  // two middle values.
  console.log(
    name,
    times
      .slice(0, 5)
      .map((t) => t.toFixed(2))
      .join(" "),
    "median",
    times.sort((a, b) => a - b)[rounds >> 1]!.toFixed(3),
  );
};
const si = model.sst.si;
time(
  "concat",
  () => {
    const c = si.concat([undefined as never]);
    c.pop();
    c.push("x");
  },
  30,
);
time("type", () => commit(model, type), 5);
time("type", () => commit(model, type), 100);
time("number", () => commit(model, (context) => setCellValueWithType(context, [0, 25_000, 2], n++)), 5);
const applied = commit(model, type);
time("undo", () => applyBundle(applied.model, applied.rollback), 5);
time("undo", () => applyBundle(applied.model, applied.rollback), 100);
