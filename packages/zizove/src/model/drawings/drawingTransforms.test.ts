/*
 * Checks that pictures survive the way from the file to the model and back. A frame in plain JSON
 * is read into a picture node, edited in some cases, written again and compared with the JSON. The
 * fixtures contain details that the nodes have no member for, so equality after writing shows that
 * the kept elements are reused. Further cases cover which anchors become editable, how lengths are
 * converted to pixels, and which elements are created for a picture that was never read from a
 * file.
 */
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { dataDeserialize, dataSerialize, get, type Typed } from "@zorvy/xsd-types";
import { describe, expect, it, onTestFinished } from "vitest";
import { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { DocumentNode } from "../document/DocumentNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { AnchorDrawingNode } from "./AnchorDrawingNode.ts";
import { AnchorWrapSquareSettings } from "./AnchorWrapSettings.ts";
import { anchorFeatures } from "./anchorFeatures.ts";
import { drawingToOoxml, readDrawing } from "./drawingTransforms.ts";
import { type IgnoredTreePictureNode, TreePictureNode } from "./pictureNodes.ts";

/**
 * Spreading the 0 of an empty child list adds nothing, so an element without children has no `c_`
 * at all. An empty array would not equal a missing one in `toEqual`.
 */
const element = (t_: string, attributes: object = {}, ...c_: OOJSON[]): OOJSON => ({
  t_,
  ...attributes,
  ...(c_.length && { c_ }),
});

/**
 * At 9525 units per pixel, this is 100 by 50 pixels. The frame and the transform inside the
 * picture share this size, and a resize has to change both.
 */
const size = { cx: "952500", cy: "476250" };
/**
 * `dpi`, `rotWithShape` and `a:grayscl` have no member in the picture data and can only come back
 * through the kept element. `a:stretch` has no `a:fillRect`, so a missing rectangle must not turn
 * into an empty one.
 */
const graphic = element(
  "a:graphic",
  {},
  element(
    "a:graphicData",
    { uri: "http://schemas.openxmlformats.org/drawingml/2006/picture" },
    element(
      "pic:pic",
      {},
      element("pic:nvPicPr", {}, element("pic:cNvPr", { id: "4", name: "a.png" }), element("pic:cNvPicPr")),
      element(
        "pic:blipFill",
        { dpi: "0", rotWithShape: "1" },
        element("a:blip", { "r:embed": "rId5", cstate: "print" }, element("a:grayscl")),
        element("a:srcRect", { l: "1234" }),
        element("a:stretch"),
      ),
      element(
        "pic:spPr",
        {},
        element("a:xfrm", { rot: "60000", flipH: "1" }, element("a:off", { x: "1", y: "2" }), element("a:ext", size)),
        element("a:prstGeom", { prst: "ellipse" }),
      ),
    ),
  ),
);

const inline = element(
  "wp:inline",
  {},
  element("wp:extent", size),
  element("wp:docPr", { id: "3", name: "Picture", descr: "A tree" }),
  graphic,
);

/**
 * The distances at the sides are 12 pixels (114300 / 9525). One position has an alignment and the
 * other an offset, so that both forms are read.
 */
const anchor = (wrap: OOJSON, from: [string, string] = ["column", "paragraph"]) =>
  element(
    "wp:anchor",
    {
      ...{ distT: "0", distB: "0", distL: "114300", distR: "114300" },
      ...{
        simplePos: "0",
        relativeHeight: "251659264",
        behindDoc: "0",
        locked: "0",
        layoutInCell: "1",
        allowOverlap: "1",
      },
      "wp14:anchorId": "1B2C3D4E",
    },
    element("wp:simplePos", { x: "0", y: "0" }),
    element("wp:positionH", { relativeFrom: from[0] }, { t_: "wp:align", v_: "left" }),
    element("wp:positionV", { relativeFrom: from[1] }, { t_: "wp:posOffset", v_: "9525" }),
    element("wp:extent", size),
    wrap,
    element("wp:docPr", { id: "3", name: "Picture" }),
    graphic,
  );

/**
 * There are no distances here, so the wrap settings have to take them from the anchor.
 */
const square = element("wp:wrapSquare", { wrapText: "left" });
/**
 * Wrapping along an outline yields no wrap settings, which rules out editing.
 */
const tight = element("wp:wrapTight", { wrapText: "bothSides" }, element("wp:wrapPolygon", { edited: "0" }));

/**
 * `dataSerialize` turns the JSON into typed elements, and `dataDeserialize` in `write` goes the
 * opposite way.
 */
function read(frame: OOJSON) {
  const drawing = dataSerialize(element("w:drawing", {}, frame), get("w:CT_Drawing"));
  const context = new ImportContext({ availableRelationshipIds: new Set() } as any);
  const [node] = [readDrawing(drawing, undefined, context)].flat();
  const paragraph = new ParagraphNode().append(node!);
  // Writing requests new ids for the root of the node, so the picture is placed in a document
  // first.
  new DocumentNode().append(new SectionNode().append(paragraph));
  return node as TreePictureNode | IgnoredTreePictureNode;
}

function write(node: TreePictureNode | IgnoredTreePictureNode): OOJSON {
  const written = drawingToOoxml(node, new ExportContext()) as Typed<"w:CT_Drawing">;
  return dataDeserialize(written, get("w:CT_Drawing")).c_![0]!;
}

describe("a picture", () => {
  it.each([
    ["in a line", inline, "TreePictureNode"],
    ["with text around its frame", anchor(square), "TreePictureNode"],
    ["with text around its outline", anchor(tight), "IgnoredTreePictureNode"],
    ["positioned relative to the page", anchor(square, ["page", "paragraph"]), "IgnoredTreePictureNode"],
  ])("%s is saved unchanged", (_, frame, type) => {
    const node = read(frame);
    expect(node._typeName).toBe(type);
    // An editable picture is written from a clone, which therefore has to carry the kept elements
    // along.
    expect(write(TreePictureNode.is(node) ? node.clone() : node)).toEqual(frame);
  });

  it("positioned relative to the page can be edited if that is enabled", () => {
    const typeAt = (...from: [string, string]) => read(anchor(square, from))._typeName;
    expect(typeAt("page", "page")).toBe("IgnoredTreePictureNode");
    anchorFeatures.isPagePositioningSupported = true;
    // `anchorFeatures` is shared by the tests in this module. The reset also runs if an
    // expectation fails, so later cases still see page positions as unsupported.
    onTestFinished(() => void (anchorFeatures.isPagePositioningSupported = false));
    expect([typeAt("page", "page"), typeAt("page", "margin")]).toEqual(["TreePictureNode", "IgnoredTreePictureNode"]);
  });

  it("positioned at a percentage of the page uses the offset that the file has as a fallback", () => {
    const position = (t_: string, v_: string) => element("wp:positionH", { relativeFrom: "page" }, { t_, v_ });
    const frame = anchor(square);
    // Index 1 is `wp:positionH`, after `wp:simplePos`. Each call of `anchor` creates its own child
    // array, so replacing an entry doesn't affect other tests.
    frame.c_![1] = element(
      "mc:AlternateContent",
      {},
      element("mc:Choice", { Requires: "wp14" }, position("wp14:pctPosHOffset", "5900")),
      element("mc:Fallback", {}, position("wp:posOffset", "95250")),
    );
    const node = read(frame);
    // The offset is 95250 / 9525 = 10. The percentage isn't in the node, so it is only saved
    // because the position counts as unchanged.
    expect(node.drawing).toMatchObject({ positionH: { relativeFrom: "page", posOffset: 10 } });
    expect(write(node)).toEqual(frame);
  });

  it("has the distances to the surrounding text in its wrap settings", () => {
    const { drawing, embed, rot } = read(anchor(square));
    const frame = drawing as AnchorDrawingNode;
    // `distL` is 0 here because the wrap settings have taken over the distance. The height is
    // 251659264 - 0x0f000000 = 1024, and the vertical offset is 9525 / 9525 = 1.
    expect(frame).toMatchObject({ distL: 0, relativeHeight: 1024, positionV: { posOffset: 1 }, extent: { cx: 100 } });
    expect(frame.wrap).toMatchObject({ wrapType: "square", distL: 12, wrapText: "left" });
    // The rotation isn't converted: it stays in 60000ths of a degree, so this is one degree.
    expect([embed, rot]).toEqual(["rId5", 60_000]);
  });

  it("is changed in the file only where it was edited", () => {
    const node = read(inline);
    node.drawing!.extent = { cx: 200, cy: 50 };
    node.embed = "new";
    // 200 pixels are 1905000 units. Both occurrences of the width change, in the frame and in the
    // transform, while the height of 50 pixels stays 476250.
    const changed = JSON.stringify(inline).replaceAll('"cx":"952500"', '"cx":"1905000"').replace("rId5", "new");
    expect(write(node)).toEqual(JSON.parse(changed));
  });

  it("keeps its name and description when it becomes floating", () => {
    const node = read(inline);
    const frame = AnchorDrawingNode.new({
      ...node.drawing!.snap(),
      _typeName: "AnchorDrawingNode",
      positionH: { relativeFrom: "column", posOffset: 10 },
      positionV: { relativeFrom: "paragraph", posOffset: 0 },
      wrap: AnchorWrapSquareSettings.new({ distL: 12 }),
    });
    // The kept element is an inline frame and no longer matches the new kind. A new anchor is
    // created, which takes over only `docPr` and `cNvGraphicFramePr` from it.
    node.drawing = frame;
    const written = write(node);
    expect(written.t_).toBe("wp:anchor");
    // The distance comes from the wrap settings (12 * 9525), the other two values from the
    // defaults of a new anchor.
    expect(written).toMatchObject({ distL: "114300", relativeHeight: "251658240", layoutInCell: "1" });
    expect(written.c_!.map(({ t_ }) => t_)).toEqual([
      "wp:simplePos",
      "wp:positionH",
      "wp:positionV",
      "wp:extent",
      "wp:wrapSquare",
      "wp:docPr",
      "wp:cNvGraphicFramePr",
      "a:graphic",
    ]);
    expect(JSON.stringify(written)).toContain("A tree");
  });

  it("that was just inserted gets all required elements", () => {
    const node = TreePictureNode.new({
      embed: "rId1",
      drawing: { _typeName: "InlineDrawingNode", extent: { cx: 10, cy: 20 } },
    });
    new DocumentNode().append(new SectionNode().append(new ParagraphNode().append(node)));
    const image = element("a:blip", { "r:embed": "rId1" });
    const extent = { cx: "95250", cy: "190500" };
    const transform = element("a:xfrm", {}, element("a:off", { x: "0", y: "0" }), element("a:ext", extent));
    const [frame, name, locks, content] = write(node).c_!;
    // The frame is written before the picture, so it gets id 1 and the name made from it, and the
    // picture gets id 2.
    expect([frame, name, locks]).toEqual([
      element("wp:extent", extent),
      element("wp:docPr", { id: "1", name: "Drawing 1" }),
      element("wp:cNvGraphicFramePr", {}, element("a:graphicFrameLocks", { noChangeAspect: "1" })),
    ]);
    // The path leads from `a:graphic` through `a:graphicData` to the children of `pic:pic`.
    expect(content!.c_![0]!.c_![0]!.c_).toEqual([
      element("pic:nvPicPr", {}, element("pic:cNvPr", { id: "2", name: "" }), element("pic:cNvPicPr")),
      element("pic:blipFill", {}, image, element("a:stretch", {}, element("a:fillRect"))),
      element("pic:spPr", {}, transform, element("a:prstGeom", { prst: "rect" }, element("a:avLst"))),
    ]);
  });
});
