import { saveAndReopen } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { createChart } from "../charts/createChart.ts";
import { DOT } from "../testing/randomFeatureOperations.ts";
import { at, edit, openSheet } from "../testing/sheetFixtures.ts";
import { copyDrawing } from "./copyDrawing.ts";
import { insertPicture } from "./drawings.ts";
import type { DrawingPlacement } from "./placeDrawing.ts";

const rect = { colIndex: 1, colOffset: 0, rowIndex: 1, rowOffset: 0, width: 40, height: 30 };
const marker = { col: 5, colOff: 0, row: 6, rowOff: 0 };
const placement: DrawingPlacement = {
  from: marker,
  cells: { from: marker, to: { ...marker, col: 7, row: 9 } },
  offset: { x: 0, y: 0 },
  width: 40,
  height: 30,
  angle: 0,
};

test("copies of a picture and a chart are drawings of their own, also in the file and without the original", async () => {
  const rows = `<row r="1"><c r="A1"><v>1</v></c></row><row r="2"><c r="A2"><v>2</v></c></row>`;
  const opened = await saveAndReopen(
    edit(
      await openSheet(rows, { sheets: { Other: "<sheetData/>" } }),
      (context) => insertPicture(context, 0, DOT, rect),
      (context) => createChart(context, { paths: [at("A1:A2")], activeSheetIndex: 0, rect, type: "col" }),
    ),
  );
  const { anchors } = opened.worksheet[0]!.drawing.wsDr;
  const copied = edit(
    opened,
    ...anchors.map((anchor) => (context: any) => copyDrawing(context, anchor, 0, placement)),
    (context) => context.remove(["worksheet", 0, "drawing", "wsDr", "anchors", 1]),
    (context) => copyDrawing(context, anchors[1]!, 1, placement),
  );
  const { worksheet } = await saveAndReopen(copied);
  const drawings = [0, 1].map((sheet) =>
    worksheet[sheet]!.drawing.wsDr.anchors.map(({ pic, graphicFrame, ...anchor }) => [
      (pic?.nvPicPr ?? graphicFrame?.nvGraphicFramePr)?.cNvPr?.id,
      graphicFrame ? !!graphicFrame.graphic?.graphicData?.chartSpace?.chart : !!pic?.blipFill?.blip?.content,
      "from" in anchor && anchor.from?.col?.v_,
    ]),
  );
  expect(drawings).toEqual([
    [
      [1, true, 1],
      [3, true, 5],
      [4, true, 5],
    ],
    [[1, true, 5]],
  ]);
});
