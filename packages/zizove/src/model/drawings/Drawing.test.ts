/*
 * Tests picture nodes inside small documents: whether they take up a character, how they survive a
 * snapshot, which ids new drawings get, and when a decoded image becomes visible. The image tests
 * replace the asset manager and `createImageBitmap`, so they control when bytes arrive and when
 * decoding ends. These replacements are global and are undone after each test.
 */
import { AssetManagerBase, AssetRecord, assetManager } from "@zorvy/graphics";
import { autorun, service, when } from "@zorvy/signals";
import { afterEach, expect, it, vi } from "vitest";
import { ModelNode } from "../../common/ModelNode.ts";
import { DocumentNode } from "../document/DocumentNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { Relationship } from "../relationships/Relationship.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { DrawingIds } from "./DrawingIds.ts";
import { TreePictureNode } from "./pictureNodes.ts";
// The module that registers all node types must be loaded before snapshots are read.
import "../../index.ts";

/** Creates a document with a single paragraph that contains these nodes. */
function documentWith(...children: object[]): DocumentNode {
  const document = new DocumentNode();
  ParagraphNode.from({ children }).appendTo(new SectionNode().appendTo(document));
  return document;
}

/**
 * `drawing` is spread after the default type, so a test can pass its own `_typeName` to get an
 * inline frame instead of a floating one.
 */
const picture = (drawing: object, data = {}) => ({
  _typeName: "TreePictureNode",
  drawing: { _typeName: "AnchorDrawingNode", ...drawing },
  ...data,
});

afterEach(() => {
  vi.unstubAllGlobals();
  service.destroy();
});

it("counts as a character unless it floats, and can be restored from a snapshot", () => {
  const wrap = { _typeName: "AnchorWrapSquareSettings", distL: 12 };
  const floating = TreePictureNode.from(picture({ wrap, positionH: { relativeFrom: "column" } }, { rot: 60_000 }));
  const inline = TreePictureNode.from(picture({ _typeName: "InlineDrawingNode", extent: { cx: 10, cy: 20 } }));
  expect([floating.length, inline.length]).toEqual([0, 1]);
  const copy = ModelNode.from(floating.snap()!);
  expect(copy).toMatchObject({
    drawing: { wrap: { wrapType: "square", wrapText: "bothSides", distL: 12 } },
    rot: 60_000,
  });
});

it("gives new drawings unique ids", () => {
  const chart = {
    _typeName: "UnsupportedRunChild",
    unsupported: { children: [{ __tag: "inline", docPr: { id: 7 } }] },
  };
  const document = documentWith(
    picture({ unsupported: { docPr: { id: 3 } } }, { unsupported: { nvPicPr: { cNvPr: { id: 9 } } } }),
    chart,
  );
  const ids = new DrawingIds();
  // The ids in use are 3 (frame), 9 (picture) and 7 (unsupported chart). Allocation continues
  // after the highest, so 10 comes next.
  expect([ids.next(document), ids.next(document)]).toEqual([10, 11]);
  const copies = [{ docPr: { id: 3 } }, { docPr: { id: 0 } }];
  // Each distinct pair of tag and old id gets one new id, so 3 and 0 become 12 and 13. An id of 0
  // is renewed too.
  ids.renew(copies, document);
  expect(copies).toEqual([{ docPr: { id: 12 } }, { docPr: { id: 13 } }]);
  const full = documentWith(chart, picture({ unsupported: { docPr: { id: 2 ** 31 - 1 } } }));
  const again = new DrawingIds();
  // The highest possible id is taken, so counting restarts at 1 and skips 7, which the chart uses.
  expect(Array.from({ length: 7 }, () => again.next(full))).toEqual([1, 2, 3, 4, 5, 6, 8]);
});

it("shows its image as soon as the bytes are available", async () => {
  const record = new AssetRecord("1");
  const requests: string[] = [];
  service.override(
    assetManager,
    class extends AssetManagerBase {
      override getAsset = () => record;
      override ensureDownload = async (id: string) => void requests.push(id);
    },
  );
  // The width of a decoded image is its number of bytes, which shows what it was decoded from:
  // "abc" gives 3.
  vi.stubGlobal("createImageBitmap", async (source: Blob) => ({ width: source.size }));
  const document = documentWith(picture({}, { embed: "r1" }));
  document.rels.add(Relationship.from({ id: "r1", content: { _typeName: "AssetRef", id: "1" } }));
  const node = document.firstChild!.firstChild!.firstChild as TreePictureNode;
  const displayed: unknown[] = [];
  const stop = autorun(() => void displayed.push(node.content?.width));
  await node.load();
  // Reading `content` in the autorun also queues a load, but an asset that was already requested
  // isn't requested again.
  expect(requests).toEqual(["1"]);
  record.receive(new Blob(["abc"]), "", "DOWNLOADED");
  await when(() => node.content !== undefined);
  stop();
  expect(displayed.at(-1)).toBe(3);
});

it("keeps a new image if decoding the old one finishes later", async () => {
  const record = new AssetRecord("1").receive(new Blob(["old"]), "", "DOWNLOADED");
  service.override(
    assetManager,
    class extends AssetManagerBase {
      override getAsset = () => record;
    },
  );
  let finishOld: (() => void) | undefined;
  vi.stubGlobal("createImageBitmap", async ({ size }: Blob) => {
    // Only the 3 bytes of "old" wait here. The 5 bytes of "newer" are decoded at once.
    if (size === 3) await new Promise<void>((resolve) => (finishOld = resolve));
    return { width: size };
  });
  const document = documentWith(picture({}, { embed: "r1" }));
  document.rels.add(Relationship.from({ id: "r1", content: { _typeName: "AssetRef", id: "1" } }));
  const node = document.firstChild!.firstChild!.firstChild as TreePictureNode;
  const loadingOld = node.load();
  // `finishOld` is only assigned once decoding of the old image has started, so the source must
  // not be replaced earlier.
  await vi.waitUntil(() => finishOld);
  record.receive(new Blob(["newer"]), "", "DOWNLOADED");
  await node.load();
  // The old decoding ends last, but its source is no longer the current one, so its result is
  // dropped and the width stays 5.
  finishOld!();
  await loadingOld;
  expect(node.content!.width).toBe(5);
});
