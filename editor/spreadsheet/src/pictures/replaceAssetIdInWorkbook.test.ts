/*
 * Checks that a new picture id reaches both the drawing and the cell that use it, while another
 * picture with the same old id keeps its own. The workbook is filled through the real commands and
 * read back from the model.
 */
import { AssetRecord } from "@zorvy/graphics";
import { insertPicture, setCellValueWithType } from "@zorvy/sheet-operations";
import { expect, it } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { openInPage } from "../testing/openInPage.ts";
import { cellPictureOf, pictureAssetOf } from "./pictureAssetOf.ts";
import { replaceAssetIdInWorkbook } from "./replaceAssetIdInWorkbook.ts";

/**
 * The hash also serves as the bytes of the file, so two pictures can share an id and still differ.
 */
const picture = (id: string, hash: string) => {
  const asset = new AssetRecord(id).receive(new Blob([hash], { type: "image/png" }), hash, "SAFE");
  return { asset, width: 10, height: 10 };
};

/** Returns the asset indexes of the pictures on the sheet and of those in its cells. */
const indexes = () => {
  const { worksheet, zorvyRichData } = commandManager.model;
  const blips = worksheet[0]!.drawing.wsDr.anchors.map(({ pic }) => pic!.blipFill!.blip!);
  const assets = Object.values(zorvyRichData.richData).map(({ asset }) => asset);
  return [blips, assets].map((held) => held.map(({ content }) => (content as { index: number }).index));
};

it("replaces the id of a picture everywhere, also after undo and redo", async () => {
  await openInPage({ sheets: { A: "<sheetData/>" } });
  const rect = { colIndex: 0, colOffset: 0, rowIndex: 0, rowOffset: 0, width: 10, height: 10 };
  const [ours, other] = [picture("1:7", "ours"), picture("1:7", "other")];
  commandManager.change({}, (context) => {
    for (const { asset } of [ours, other]) insertPicture(context, 0, pictureAssetOf({ asset }), rect);
    setCellValueWithType(context, [0, 0, 0], cellPictureOf(ours));
  });
  // The record gets its new id first, because the replacement takes the new reference from it and
  // only the old id as an argument.
  ours.asset.id = "1:8";
  replaceAssetIdInWorkbook("1:7", ours.asset);
  expect(indexes()).toEqual([[8, 7], [8]]);
  // The replacement is no undo step, so this takes back the insertion. The redo must bring it back
  // with index 8, not 7.
  commandManager.undo();
  commandManager.redo();
  expect(indexes()).toEqual([[8, 7], [8]]);
});
