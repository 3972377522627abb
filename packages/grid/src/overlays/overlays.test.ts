/*
 * Checks where overlays put their nodes, and for some of them what their renderers draw. The tests
 * share one geometry with even columns and rows, so expected positions can be worked out by hand.
 * Where painting matters, a fake drawing context records the calls in place of a canvas.
 */
import type { Box, DrawingContext } from "@zorvy/graphics";
import { MAX_COLUMNS, MAX_ROWS } from "@zorvy/ranges";
import { openWorkbook } from "@zorvy/workbook/testing";
import { describe, expect, it } from "vitest";
import { LineOffsets } from "../geometry/LineOffsets.ts";
import { layOutPanes } from "../geometry/layOutPanes.ts";
import { cellMarkerNodes } from "./cellMarkerNodes.ts";
import { buildUserRects, type Collaborator, findHoveredUsers } from "./collaborators.ts";
import { dragNodes } from "./dragNodes.ts";
import { loadingNodes } from "./loadingNodes.ts";
import { selectionNodes } from "./selectionNodes.ts";

/**
 * Columns are 50 wide and rows 20 high throughout, so column 5 starts at 250 and row 3 at 60.
 */
const geometry = {
  cs: new LineOffsets([{ first: 0, size: 50 }], MAX_COLUMNS, 40),
  rs: new LineOffsets([{ first: 0, size: 20 }], MAX_ROWS, 19),
};
const settings = { geometry, scroll: { x: 0, y: 0 }, size: { width: 1040, height: 819 }, zoom: 1, pixelRatio: 1 };
/**
 * The span from 0 to -1 is empty, so nothing is frozen here. The next line freezes columns 0 and
 * 1, which puts the origin of the right pane at 100.
 */
const [pane] = layOutPanes({ ...settings, frozenRows: [0, -1], frozenColumns: [0, -1] });
const [left, right] = layOutPanes({ ...settings, frozenRows: [0, -1], frozenColumns: [0, 1] });
const boxOf = ({ x, y, width, height }: Box) => [x, y, width, height];

describe("collaborators", () => {
  const user = (
    id: string,
    timestamp: number,
    ...ranges: [number, number, number, number, number][]
  ): Collaborator => ({
    id,
    name: id,
    color: "#800080",
    path: { path: ranges[0]!, selection: ranges[0], multiselection: ranges, timestamp },
  });
  const rectsOf = (...collaborators: Collaborator[]) =>
    buildUserRects({ activeSheetIndex: 1, geometry, zoom: 1, collaborators, pane: pane! });

  it("have a frame for each selected range on the sheet, and a single label", () => {
    const rects = rectsOf(
      user("new", 2, [1, 5, 0, 5, 0]),
      user("old", 1, [1, 0, 0, 1, 1], [0, 0, 0, 0, 0], [1, 3, 0, 3, 0]),
    );
    // The later timestamp comes last although it was passed first. The range on sheet 0 is dropped
    // before the label is placed, so the label goes to the last frame on sheet 1, at row 3.
    expect(rects.map(({ id, rect, withPopover }) => [id, rect.y, withPopover])).toEqual([
      ["old", 0, false],
      ["old", 60, true],
      ["new", 100, true],
    ]);
  });

  it("are found at the edges of their frames, the latest one first", () => {
    const rects = rectsOf(user("a", 1, [1, 0, 0, 9, 3]), user("b", 2, [1, 0, 0, 19, 3]));
    // Both frames are 200 wide, the first 200 high and the second 400. The first point is within 7
    // pixels of both left edges, the second is too far inside, the third is near the bottom of the
    // first frame only, and the last is outside both.
    expect(
      [
        { x: 3, y: 50 },
        { x: 100, y: 50 },
        { x: 100, y: 199 },
        { x: 300, y: 50 },
      ].map((at) => findHoveredUsers(rects, at)),
    ).toEqual([["b", "a"], [], ["a"], []]);
  });
});

describe("the selection", () => {
  it("is visible in both panes that it crosses, and whole columns end outside the pane", () => {
    const nodesIn = (where = pane!) =>
      selectionNodes({ geometry, zoom: 1, selections: [[-1, 1, -1, 2]], activeCell: [0, 1, 0, 1] }, where);
    // The columns start at 50 on the sheet, which is 50 left of the right pane's origin. A height
    // of 900 exceeds the pane's 800, so the lower edge of the frame stays out of sight.
    expect([nodesIn(left).at(-1)!, nodesIn(right).at(-1)!].map(boxOf)).toEqual([
      [50, 0, 100, 900],
      [-50, 0, 100, 900],
    ]);
  });

  it("tints each of several ranges once, except for the active cell", () => {
    // Holds one list of boxes for each path that is begun. The active cell lies in the third
    // range, so only that path has a second box.
    const painted: number[][][] = [];
    const context = {
      beginPath: () => void painted.push([]),
      rect: (...box: number[]) => void painted.at(-1)!.push(box),
      fill: () => {},
    } as unknown as DrawingContext;
    const selections = [0, 2, 4].map((row) => [row, 0, row, 0] as const);
    const nodes = selectionNodes({ geometry, zoom: 1, selections, activeCell: [4, 0, 4, 0] }, pane!);
    for (const { renderer } of nodes.slice(0, 3)) renderer(context);
    expect(painted.map((boxes) => boxes.length)).toEqual([1, 1, 2]);
  });
});

it("cells with a note or an unresolved comment have a marker in their corner", async () => {
  const comment = (ref: string, state = "") =>
    `<sc:threadedComment ref="${ref}" id="${ref}" ${state}><sc:text>a</sc:text></sc:threadedComment>`;
  const note = (ref: string) => `<comment ref="${ref}" authorId="0"><text><t>a</t></text></comment>`;
  const from = "xl/worksheets/sheet1.xml";
  const { worksheet } = await openWorkbook({
    parts: {
      "xl/comments1.xml": {
        content: `<comments><authors><author>a</author></authors><commentList>${note("A1")}${note("A2")}${note("A3")}</commentList></comments>`,
        type: "comments",
        from,
      },
      "xl/threadedComments/threadedComment1.xml": {
        content: `<sc:ThreadedComments>${comment("A2")}${comment("A3", 'done="1"')}</sc:ThreadedComments>`,
        type: "threadedComments",
        from,
      },
    },
  });
  const nodes = cellMarkerNodes({ worksheet: worksheet[0]!, geometry, zoom: 1, errorsIn: () => [] }, pane!);
  // A1 has just a note and A2 a note with an open comment, which together make a single marker. A3
  // has none, since its resolved comment hides its note as well.
  expect(nodes.map(({ y }) => y)).toEqual([0, 20]);
});

describe("drags", () => {
  it("show moved columns at the pointer, and a line where they would be inserted", () => {
    const move = { type: "column", lines: [1, 2], shift: 30, dropIndex: 4, dropPosition: "after" } as const;
    const [ghost, line] = dragNodes({ move }, { geometry, zoom: 1 }, pane!);
    expect([boxOf(ghost!), boxOf(line!)]).toEqual([
      [80, 0, 100, 800],
      [249, 0, 2, 800],
    ]);
    // The edge after column 900 is far beyond the pane, so only the ghost is left.
    expect(dragNodes({ move: { ...move, dropIndex: 900 } }, { geometry, zoom: 1 }, pane!)).toHaveLength(1);
  });
});

it("stripes over loading cells move evenly, and always cover the whole cell", () => {
  const stripesAt = (time: number) => {
    const starts: number[] = [];
    const context = { moveTo: (x: number) => void starts.push(x) };
    // Any method but `moveTo` becomes a function that does nothing, so the renderer can run
    // without a full context.
    const ignored = new Proxy(context, { get: (known, name) => Reflect.get(known, name) ?? (() => {}) });
    const [node, ...others] = loadingNodes(
      [
        [0, 1, 0, 1],
        [900, 0, 900, 0],
      ],
      { geometry, zoom: 1, time },
      pane!,
    );
    // Row 900 is below the pane, so its cell gets no node.
    expect([boxOf(node!), others]).toEqual([[50, 0, 50, 20], []]);
    node!.renderer(ignored as unknown as DrawingContext);
    return starts;
  };
  const [first, later, next] = [0, 600, 1200].map(stripesAt);
  // Stripes begin 24 left of the cell, at 26, and have moved by half of that distance at 600 ms.
  // After the full period of 1200 ms all starts are the same again, so the loop shows no jump.
  expect([first![0], later![0], next]).toEqual([26, 38, first]);
  // A stripe is as far to the left at its lower end as the cell is high.
  for (const starts of [first!, later!]) expect(starts.at(-1)! + 24).toBeGreaterThanOrEqual(50 + 50 + 20);
});
