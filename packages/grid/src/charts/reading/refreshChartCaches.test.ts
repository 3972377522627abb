/*
 * Checks which cell values are written into the caches of a chart when a workbook is saved, and
 * when existing caches are left alone. The tests build chart XML from small helpers, open it in a
 * workbook, edit that if needed, and compare the saved chart part. Most expectations are compact
 * strings made from the caches, in the order of the file. The last test applies its edits one
 * after another but measures each state against the workbook as it was opened.
 */
import { setLocale } from "@zorvy/i18n";
import { applyBundle } from "@zorvy/instructions";
import {
  deleteColumns,
  type InstructionContext,
  insertRows,
  removeDrawing,
  writeCellText,
} from "@zorvy/sheet-operations";
import { runOperation } from "@zorvy/sheet-operations/testing";
import { runToEnd, unwrap } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { savedPartTexts } from "@zorvy/workbook/testing";
import { beforeAll, expect, test } from "vitest";
import { openChart } from "../testing/openChart.ts";
import { refreshChartCaches } from "./refreshChartCaches.ts";

beforeAll(() => setLocale("en"));

const CHART = "xl/charts/chart1.xml";
const reference = (kind: string, formula: string, cache = "") =>
  `<c:${kind}Ref><c:f>${formula}</c:f>${cache}</c:${kind}Ref>`;
/**
 * `opened` is the state against which changes are measured. By default it is the model itself, so
 * nothing has changed, but references without a cache still get one.
 */
const save = (model: SpreadsheetModel, opened = model) =>
  savedPartTexts(runToEnd(refreshChartCaches(model, opened)))[CHART]!;
const edit = (model: SpreadsheetModel, operate: (context: InstructionContext) => unknown) =>
  runOperation(model, operate)!.model;

/** Returns each cache of a chart as a string with the points of all its levels, such as "num 3: 0=7 2=9". */
function cachesOf(xml: string): string[] {
  // The back-reference `\1` pairs each opening tag with the closing tag of the same kind. A level
  // tag matches without an index and becomes " /", which separates the levels. Each cache needs a
  // point count, or the match below fails.
  return [...xml.matchAll(/<c:(\w+)Cache>(.*?)<\/c:\1Cache>/gs)].map(([, kind, content]) => {
    const points = [...content!.matchAll(/<c:pt idx="(\d+)"[^>]*>\s*<c:v>(.*?)<\/c:v>|<c:lvl>/gs)];
    const count = /<c:ptCount val="(\d+)"/.exec(content!)![1];
    return `${kind} ${count}:${points.map(([, idx, value]) => (idx ? ` ${idx}=${value}` : " /")).join("")}`;
  });
}

const name = `<c:tx>${reference("str", "Data!$B$1")}</c:tx>`;
const values = `<c:val>${reference("num", "Data!$B$2:$B$5")}</c:val>`;

// Each case has a title, the XML of the plot area, further XML for `openChart`, and the expected
// caches. A2:A5 holds 2024, 2025, 2026 and "a b", and the row of 2025 is hidden. The visible cells
// of B2:B5 show 1, none and TRUE, which a numeric cache stores as 1, 0 and 1. Omitted points still
// count: C2:C5 has the count 4 but only two points.
test.each([
  [
    "hidden rows are left out together with their categories",
    `<c:barChart><c:ser>${name}<c:cat>${reference("str", "Data!$A$2:$A$5")}</c:cat>${values}</c:ser></c:barChart>`,
    "",
    ["str 1: 0=Sales", "str 3: 0=2024 1=2026 2=a b", "num 3: 0=1 1=0 2=1"],
  ],
  [
    "hidden rows count if the file says so, and neither errors nor empty cells have a point",
    `<c:bar3DChart><c:ser><c:val>${reference("num", "$C$2:$C$5")}</c:val></c:ser></c:bar3DChart>`,
    `<c:plotVisOnly val="0"/>`,
    ["num 4: 0=-3 1=4"],
  ],
  [
    "x values are numbers unless a cell has text",
    `<c:bubbleChart><c:ser><c:xVal>${reference("str", "Data!$A$2:$A$4")}</c:xVal><c:yVal>${reference("num", "Data!$C$2:$C$4")}</c:yVal>
      <c:bubbleSize>${reference("num", "Data!$A$2:$A$4")}</c:bubbleSize></c:ser>
      <c:ser><c:xVal>${reference("num", "Data!$A$2:$A$5")}</c:xVal></c:ser></c:bubbleChart>`,
    "",
    ["num 2: 0=2024 1=2026", "num 2: 0=-3", "num 2: 0=2024 1=2026", "str 4: 0=2024 1=2025 2=2026 3=a b"],
  ],
  [
    "the level of categories next to the values comes first",
    `<c:pieChart><c:ser><c:cat>${reference("multiLvlStr", "Data!$A$2:$B$5")}</c:cat>${values}</c:ser></c:pieChart>`,
    "",
    ["multiLvlStr 3: / 0=1 1=none 2=TRUE / 0=2024 1=2026 2=a b", "num 3: 0=1 1=0 2=1"],
  ],
  [
    "deleted cells have no cached values, and cells of other files keep theirs",
    `<c:lineChart><c:ser><c:cat>${reference("str", "[1]Data!$A$1", `<c:strCache><c:ptCount val="1"/><c:pt idx="0"><c:v>far</c:v></c:pt></c:strCache>`)}</c:cat>
      <c:val>${reference("num", "Data!#REF!")}</c:val></c:ser></c:lineChart>`,
    "",
    ["str 1: 0=far", "num 0:"],
  ],
])("%s", async (_, plotArea, around, expected) => {
  expect(cachesOf(save(await openChart(plotArea, around)))).toEqual(expected);
});

test("an axis with the number format of its cells also stores the format, for programs that don't read it from the cells", async () => {
  // Both kinds of axis start with the code 0.00, so the saved code shows whether it was replaced
  // by the General of the cells.
  const axis = (id: number, isLinked: boolean) =>
    `<c:valAx><c:axId val="${id}"/><c:numFmt formatCode="0.00" sourceLinked="${isLinked}"/></c:valAx>`;
  const bars = (id: number) =>
    `<c:barChart><c:ser>${values}</c:ser><c:axId val="1"/><c:axId val="${id}"/></c:barChart>`;
  const codesOf = async (plotArea: string) =>
    [...save(await openChart(plotArea)).matchAll(/formatCode="(.*?)"/g)].map(([, code]) => code);
  // Both bar charts read the same cells, so only `sourceLinked` can explain the different codes.
  expect(await codesOf(`${bars(2)}${bars(3)}${axis(2, true)}${axis(3, false)}`)).toEqual(["General", "0.00"]);
  // Makes x and y values out of the same XML by renaming its tag, and moves the reference from
  // column B to C.
  const [along, across] = ["xVal", "yVal"].map((name) => values.replaceAll("c:val", `c:${name}`).replace(/B/g, "C"));
  const points = `<c:scatterChart><c:ser>${along}${across}</c:ser><c:axId val="1"/><c:axId val="2"/></c:scatterChart>`;
  expect(await codesOf(`${points}${axis(1, true)}${axis(2, true)}`)).toEqual(["General", "General"]);
});

test("only references whose cells have changed get new cached values", async () => {
  // The 7 deliberately differs from the cells, so a cache that still has it was not calculated
  // again.
  const stale = `<c:numCache><c:formatCode>0.0</c:formatCode><c:ptCount val="1"/><c:pt idx="0"><c:v>7</c:v></c:pt></c:numCache>`;
  const opened = await openChart(
    ["A", "B", "C"]
      .map((column, at) => {
        const values = reference("num", `Data!$${column}$2:$${column}$4`, stale);
        return `<c:ser><c:idx val="${at}"/><c:order val="${at}"/><c:val>${values}</c:val></c:ser>`;
      })
      .join("")
      .replace(/.*/s, "<c:lineChart>$&</c:lineChart>"),
  );
  const before = savedPartTexts(opened)[CHART]!;
  // Indexes start at zero, so this is B10, on the same sheet but below the ranges of the chart.
  const elsewhere = edit(opened, (context) => writeCellText(context, [0, 9, 1], "5"));
  expect(save(elsewhere, opened)).toBe(before);

  // The trip through JSON ensures that the restored drawing shares no objects with `opened`, so
  // its caches can't be kept merely because the objects are identical.
  const { model: bare, rollback } = runOperation(opened, (context) => removeDrawing(context, 0, 0))!;
  const restored = unwrap(applyBundle(bare, JSON.parse(JSON.stringify(rollback))), String).model;
  expect(save(restored, opened)).toBe(before);

  // A row inserted at the top moves the references from rows 2 to 4 to rows 3 to 5, but the cells
  // have the same contents, so the stale caches stay. In the replacement, `$$` is a dollar sign
  // and `$1` the column.
  const moved = edit(elsewhere, (context) => insertRows(context, 0, 0));
  expect(save(moved, opened)).toBe(before.replace(/\$2:\$(\w)\$4/g, "$3:$$$1$$5"));

  // This is B3, the first cell of the moved range. The hidden row is now row 4, so the new cache
  // has two points: 8, and 0 for the text in B5.
  const changed = edit(moved, (context) => writeCellText(context, [0, 2, 1], "8"));
  expect(cachesOf(save(changed, opened))).toEqual(["num 1: 0=7", "num 2: 0=8 1=0", "num 1: 0=7"]);
  // Without column B, its series has an empty cache, while the series of column C moves to B and
  // keeps its 7.
  const without = edit(changed, (context) => deleteColumns(context, 0, 1));
  expect(cachesOf(save(without, opened))).toEqual(["num 1: 0=7", "num 0:", "num 1: 0=7"]);
});
