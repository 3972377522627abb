/*
 * Builds small zip files in memory and sends them through reading, encoding and writing, comparing
 * the resulting trees and stubs. The first test makes a full round trip, with an array standing in
 * for the asset store. The others cover a failed read and the JSON text for a renderer.
 */
import { OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { unwrap } from "@zorvy/utils";
import { strToU8, zipSync } from "fflate";
import { expect, it } from "vitest";
import { encodePackage } from "./encodePackage.ts";
import { ooxmlFileToJson } from "./ooxmlFileToJson.ts";
import type { AssetStub } from "./PackageSnapshot.ts";
import { readPackage } from "./readPackage.ts";
import { writePackage } from "./writePackage.ts";

const files = (entries: Record<string, string>) =>
  zipSync(Object.fromEntries(Object.entries(entries).map(([path, text]) => [path, strToU8(text)])));

it("reads XML as trees and other parts as bytes, and writes both back", async () => {
  const assets: Uint8Array[] = [];
  // `push` returns the new length, so the first asset gets index 0. Both reads below append to the
  // same array.
  const stubFor = (bytes: Uint8Array): AssetStub => ({ t_: "asset", index: assets.push(bytes) - 1 });
  const entries = {
    "word/document.xml": '<a b="1"><c/></a>',
    "word/old.vml": "<xml><br></xml>",
    "word/media/image.png": "png",
    "customXml/item1.xml": "<p>Text <b>between</b> elements</p>",
    "customXml/item2.xml": "<asset/>",
  };
  const read = async (bytes: Uint8Array) => unwrap(await readPackage(bytes, new OoxmlTransformer(), stubFor));
  const snapshot = await read(files(entries));
  // The unclosed `br` in the VML part and the text between elements in item1 turn these parts into
  // assets. The element named `asset` becomes `:asset`, which keeps it distinct from a stub.
  expect(snapshot).toEqual({
    "word/document.xml": { t_: "a", b: "1", c_: [{ t_: "c" }] },
    "word/old.vml": { t_: "asset", index: 0 },
    "word/media/image.png": { t_: "asset", index: 1 },
    "customXml/item1.xml": { t_: "asset", index: 2 },
    "customXml/item2.xml": { t_: ":asset" },
  });

  const parts = encodePackage(snapshot, new OoxmlTransformer());
  expect(await read(Buffer.concat([...writePackage(parts, ({ index }) => assets[index!])]))).toMatchObject({
    "word/document.xml": snapshot["word/document.xml"],
    "customXml/item1.xml": { t_: "asset" },
  });
  // The second read stores its three assets at 3, 4 and 5, so 5 and 2 are both item1, and its
  // bytes must have survived unchanged.
  expect(assets[5]).toEqual(assets[2]);
});

it("reports the path of an unreadable part", async () => {
  const result = await readPackage(files({ "word/styles.xml": "<a>" }), new OoxmlTransformer(), () => ({
    t_: "asset",
  }));
  expect(result).toMatchObject({ ok: false, error: { reason: "damaged-xml", path: "word/styles.xml" } });
});

it("reads a package as JSON text for a renderer", async () => {
  const data = files({ "a.xml": "<a/>", "b.vml": "<b/>", "c.png": "png" });
  // `b.vml` is well-formed but still becomes a stub, because its extension isn't in the default
  // set of this reader.
  expect(JSON.parse(await ooxmlFileToJson(data))).toEqual({
    "main.json": { "a.xml": { t_: "a" }, "b.vml": { t_: "asset" }, "c.png": { t_: "asset" } },
  });
  expect(JSON.parse(await ooxmlFileToJson(data, { embedAssets: true }))["main.json"]["c.png"]).toEqual({
    t_: "embedded",
    contents: btoa("png"),
  });
  await expect(ooxmlFileToJson(files({ "../x": "" }))).rejects.toThrow("Invalid file path in archive");
  // The error of a damaged XML part is passed on unwrapped, so this message isn't one of those
  // that `errorOf` creates.
  await expect(ooxmlFileToJson(files({ "a.xml": "" }))).rejects.toThrow("Empty or damaged file");
});
