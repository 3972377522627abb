/*
 * Checks that copied drawings work on their own after the workbook is saved and opened again. The
 * first test copies a picture and a chart within a sheet and to another one, and looks at ids,
 * contents and positions. The second builds a package by hand, copies its drawings in three ways,
 * and follows the relationship ids in the saved parts to the files they name. Both delete an
 * original, so a copy that still depended on it would fail.
 */
import { type FixturePart, saveAndReopen, savedPartTexts } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { createChart } from "../charts/createChart.ts";
import { buildClipboardRange } from "../clipboard/buildClipboardRange.ts";
import { copySheet } from "../sheets/copySheet.ts";
import { ONE_PIXEL_PICTURE } from "../testing/randomFeatureOperations.ts";
import { at, edit, openSheet } from "../testing/sheetFixtures.ts";
import { copyDrawing } from "./copyDrawing.ts";
import { insertPicture, removeDrawing } from "./drawings.ts";
import type { DrawingPlacement } from "./placeDrawing.ts";

const rect = { colIndex: 1, colOffset: 0, rowIndex: 1, rowOffset: 0, width: 40, height: 30 };
/**
 * Column 5 tells copies apart from the originals, which `rect` puts in column 1.
 */
const marker = { col: 5, colOff: 0, row: 6, rowOff: 0 };
const placement: DrawingPlacement = {
  from: marker,
  cells: { from: marker, to: { ...marker, col: 7, row: 9 } },
  offset: { x: 0, y: 0 },
  width: 40,
  height: 30,
  angle: 0,
};

test("copies of a picture and a chart are independent drawings, also in the saved file and without the original", async () => {
  const rows = `<row r="1"><c r="A1"><v>1</v></c></row><row r="2"><c r="A2"><v>2</v></c></row>`;
  // The drawings are saved and opened first, so that the copies are made from a drawing part that
  // was read from a file.
  const opened = await saveAndReopen(
    edit(
      await openSheet(rows, { sheets: { Other: "<sheetData/>" } }),
      (context) => insertPicture(context, 0, ONE_PIXEL_PICTURE, rect),
      (context) => createChart(context, { paths: [at("A1:A2")], activeSheetIndex: 0, rect, type: "col" }),
    ),
  );
  const { wsDr } = opened.worksheet[0]!.drawing;
  // These anchors belong to the opened workbook, not to the draft, so the chart can still be
  // copied after its anchor is removed below.
  const [picture, chart] = wsDr.anchors.map((anchor) => ({ anchor, wsDr }));
  // The order matters: the first two copies go to the end of the list, so index 1 is still the
  // original chart when it is removed. The last copy is made when that chart is gone.
  const copied = edit(
    opened,
    (context) => copyDrawing(context, picture!, 0, placement),
    (context) => copyDrawing(context, chart!, 0, placement),
    (context) => context.remove(["worksheet", 0, "drawing", "wsDr", "anchors", 1]),
    (context) => copyDrawing(context, chart!, 1, placement),
  );
  const { worksheet } = await saveAndReopen(copied);
  // Reduces each drawing to its id, whether its chart or image content was found, and its first
  // column.
  const drawings = [0, 1].map((sheet) =>
    worksheet[sheet]!.drawing.wsDr.anchors.map(({ pic, graphicFrame, ...anchor }) => [
      (pic?.nvPicPr ?? graphicFrame?.nvGraphicFramePr)?.cNvPr?.id,
      graphicFrame ? !!graphicFrame.graphic?.graphicData?.chartSpace?.chart : !!pic?.blipFill?.blip?.content,
      "from" in anchor && anchor.from?.col?.v_,
    ]),
  );
  // The originals had ids 1 and 2, so the copies on the same sheet got 3 and 4, and removing the
  // chart leaves a gap at 2. The other sheet had no drawings, so its ids start at 1.
  expect(drawings).toEqual([
    [
      [1, true, 1],
      [3, true, 5],
      [4, true, 5],
    ],
    [[1, true, 5]],
  ]);
});

test("references of a copied drawing lead to the same parts from another sheet, even after the original is deleted", async () => {
  // A picture with two files: the main image, and an SVG version in an extension, which has a
  // relationship id of its own.
  const blip = (ids: readonly string[]) => `<a:blip r:embed="${ids[0]}"><a:extLst><a:ext uri="{96DAC541}">
    <asvg:svgBlip r:embed="${ids[1]}"/></a:ext></a:extLst></a:blip>`;
  const drawing = (ids: readonly string[]) => `<xdr:wsDr><xdr:absoluteAnchor><xdr:pos x="0" y="0"/>
    <xdr:ext cx="9525" cy="9525"/><xdr:pic><xdr:nvPicPr><xdr:cNvPr id="2" name="Icon"><a:hlinkClick r:id="${ids[2]}"/>
    </xdr:cNvPr><xdr:cNvPicPr/></xdr:nvPicPr><xdr:blipFill>${blip(ids)}</xdr:blipFill><xdr:spPr/></xdr:pic>
    <xdr:clientData/></xdr:absoluteAnchor></xdr:wsDr>`;
  // The background of this note is an image that the VML refers to by `o:relid`, so copying the
  // note must bring that relationship along.
  const note = `<xml xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office"
    xmlns:x="urn:schemas-microsoft-com:office:excel"><v:shape id="_x0000_s1025" type="#_x0000_t202"><v:fill o:relid="rId1"
    type="frame"/><x:ClientData ObjectType="Note"><x:Row>0</x:Row><x:Column>0</x:Column></x:ClientData></v:shape></xml>`;
  const files: Record<string, FixturePart> = {};
  const add = (
    path: string,
    type: FixturePart["type"],
    from: string,
    id: string,
    content: string | Uint8Array = path,
  ) => {
    files[`xl/${path}`] = { content, type, from: `xl/${from}`, id };
  };
  const [first, second] = [1, 2].map((number) => `drawings/drawing${number}.xml`) as [string, string];
  const names = ["icon.png", "icon.svg", "place.htm"];
  add(first, "drawing", "worksheets/sheet1.xml", "rId1", drawing(["rId1", "rId2", "rId3"]));
  // The ids are the same as in the first drawing but lead to other files: rId1 is icon.png there
  // and other-icon.svg here. A copy that kept its old ids would show the wrong files.
  add(second, "drawing", "worksheets/sheet2.xml", "rId1", drawing(["rId3", "rId1", "rId2"]));
  for (const [at, name] of names.entries()) {
    const type = name.endsWith("htm") ? "hyperlink" : "image";
    add(`media/${name}`, type, first, `rId${at + 1}`, new TextEncoder().encode(name));
    // Rotates the ids to match the list above: indexes 0, 1 and 2 give rId3, rId1 and rId2.
    add(`media/other-${name}`, type, second, `rId${((at + 2) % 3) + 1}`, new TextEncoder().encode(`other ${name}`));
  }
  add("drawings/vmlDrawing1.vml", "vmlDrawing", "worksheets/sheet1.xml", "rId2", note);
  add("media/note.png", "image", "drawings/vmlDrawing1.vml", "rId1", new Uint8Array([1]));
  add(
    "comments1.xml",
    "comments",
    "worksheets/sheet1.xml",
    "rId3",
    `<comments><authors><author>A</author></authors>
    <commentList><comment ref="A1" authorId="0"><text><t>a</t></text></comment></commentList></comments>`,
  );
  const opened = await openSheet("", {
    after: `<drawing r:id="rId1"/><legacyDrawing r:id="rId2"/>`,
    sheets: { Other: `<sheetData/><drawing r:id="rId1"/>` },
    parts: files,
  });
  const { wsDr } = opened.worksheet[0]!.drawing;
  // The copied sheet comes before "Other", which moves to index 2. The drawing and the cell with
  // its note are therefore both copied to "Other", before the original drawing is removed.
  const copied = edit(
    opened,
    (context) => copySheet(context, 0),
    (context) => copyDrawing(context, { wsDr, anchor: wsDr.anchors[0]! }, 2, placement),
    (context) => buildClipboardRange(context, at("A1"), [2, 0, 0, 0, 0], {}),
    (context) => removeDrawing(context, 0, 0),
  );

  const parts = savedPartTexts(await saveAndReopen(copied));
  // Returns the names of the files that a drawing part refers to, in the order of the ids in its
  // text. An id without a relationship leaves an empty name, which fails the comparison.
  const namedIn = (path: string) => {
    const links = parts[`xl/drawings/_rels/${path}.rels`]!.match(/<Relationship [^>]*>/g)!;
    const targets = links.map((link) => [
      / Id="([^"]*)/.exec(link)![1],
      /([^/"]*)"/.exec(link.split("Target=")[1]!.slice(1))![1],
    ]);
    const ids = parts[`xl/drawings/${path}`]!.matchAll(/ (?:r:\w+|o:relid)="([^"]*)"/g);
    return Array.from(ids, ([, id]) => Object.fromEntries(targets)[id!]).join(" ");
  };
  // The pattern allows no further folder after "drawings/", which leaves out the relationship
  // parts in "_rels".
  const drawings = Object.keys(parts).flatMap((path) => /drawings\/(\w+\.\w+)$/.exec(path)?.[1] ?? []);
  // The link comes first because its element precedes the images in the XML. "Other" keeps its own
  // three files and gains those of the copy.
  expect(Object.fromEntries(drawings.map((path) => [path, namedIn(path)]))).toEqual({
    "drawing2.xml": "other-place.htm other-icon.png other-icon.svg place.htm icon.png icon.svg",
    "drawing3.xml": "place.htm icon.png icon.svg",
    "vmlDrawing1.vml": "note.png",
    "vmlDrawing2.vml": "note.png",
    "vmlDrawing3.vml": "note.png",
  });
});
