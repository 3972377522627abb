/*
 * Checks that drawings are displayed as expected and that a save leaves their XML untouched. Small
 * builders put together DrawingML and VML markup, `openAndSave` opens it as the body of a
 * document, and a callback describes the first figure while the document is open. The table
 * compares that description with the expected part of the data, then looks for the same markup in
 * the saved body. A second test does the same for comments and fields inside text boxes and
 * footnotes.
 */
import { expect, it } from "vitest";
import { TextIdentity } from "../../common/identities.ts";
import { nodesBetween } from "../../common/walk.ts";
import { openAndSave } from "../../testing/openAndSave.ts";
import type { DocumentNode } from "../document/DocumentNode.ts";
import { FigureNode } from "./FigureNode.ts";
import { rectangleGeometry } from "./geometries.ts";
import { resolveShapeColor } from "./ShapeColor.ts";

/**
 * At 9525 EMUs to the pixel, a width of 200 is written as 1905000 and has to be read back as 200.
 */
const emu = (pixels: number) => pixels * 9525;
const words = (text: string) => `<w:txbxContent><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:txbxContent>`;
const corner = (tag: string, x: number, y: number) => `<a:${tag} x="${emu(x)}" y="${emu(y)}"/>`;
/**
 * `tag` includes its prefix here, unlike in `corner`, because the extent of the frame is a `wp:`
 * element and the sizes in a transform are `a:` elements.
 */
const size = (tag: string, width: number, height: number) => `<${tag} cx="${emu(width)}" cy="${emu(height)}"/>`;
/**
 * The frame measures 200 by 100 pixels, which is where the expected size of an outermost shape
 * comes from. `content` should be a single element, as `readDrawingShapes` reads the first child
 * of `a:graphicData`.
 */
const drawing = (content: string) =>
  `<w:drawing><wp:inline>${size("wp:extent", 200, 100)}<a:graphic><a:graphicData uri="u">${content}</a:graphicData></a:graphic></wp:inline></w:drawing>`;
/**
 * `newer` gets its frame from `drawing`, while `older` goes into the `w:pict` as it is and so has
 * to be VML.
 */
const alternatives = (newer: string, older: string) =>
  `<mc:AlternateContent><mc:Choice Requires="wps">${drawing(newer)}</mc:Choice><mc:Fallback><w:pict>${older}</w:pict></mc:Fallback></mc:AlternateContent>`;

/** Returns the displayed properties of the first figure. */
function describeFigure(document: DocumentNode) {
  // If no figure was created, the next statement throws and the row fails there.
  const figure = [...document.localRoots].find((root) => FigureNode.is(root))!;
  // The fill is resolved to a final colour so that rows can compare a hex value. The text is
  // joined from the text nodes up to the tail of the shape; other nodes add nothing to it.
  const shapes = figure.shapes.map((node) => ({
    ...node.shape,
    picture: node.embed && { embed: node.embed, ...node.srcRect },
    color: node.shape.fill && resolveShapeColor(node.shape.fill, undefined),
    text: [...nodesBetween(node, node.tail!)].map((child) => (TextIdentity.is(child) ? child.value : "")).join(""),
  }));
  return { ...figure.drawing.data(), lineShare: figure.lineShare, shapes };
}

// A row holds the title, the content of a run and the properties that matter; those left out
// aren't compared. In the mirrored group, a child area of 100 by 100 fills 200 by 100 pixels, so
// the shape starts at (10 - 10) * 2 = 0 with a width of 40, and the flip moves it to 200 - 0 - 40
// = 160. In the rainbow, the middle lies halfway between red at 0.25 and lime at 0.75, which gives
// #808000.
it.each<[string, string, object]>([
  [
    "the newer of two alternatives, with a darkened theme colour",
    alternatives(
      `<wps:wsp><wps:spPr><a:solidFill><a:schemeClr val="bg1"><a:lumMod val="80000"/></a:schemeClr></a:solidFill></wps:spPr><wps:txbx>${words("new")}</wps:txbx><wps:bodyPr lIns="0" anchor="ctr"/></wps:wsp>`,
      `<v:rect><v:textbox>${words("old")}</v:textbox></v:rect>`,
    ),
    {
      shapes: [
        { text: "new", color: "#cccccc", place: { width: 200 }, textBox: { anchor: 0.5, insets: { l: 0, r: 9.6 } } },
      ],
    },
  ],
  [
    "the older alternative if the newer one can't be drawn",
    alternatives(
      "<w14:contentPart/>",
      `<v:shape type="#_x0000_t75" style="width:1in"><v:imagedata r:id="i" croptop="16384f"/></v:shape>`,
    ),
    { extent: { cx: 96 }, shapes: [{ picture: { embed: "i", t: 0.25 }, color: undefined }] },
  ],
  [
    "a colour by its name",
    drawing('<wps:wsp><wps:spPr><a:solidFill><a:prstClr val="green"/></a:solidFill></wps:spPr></wps:wsp>'),
    { shapes: [{ color: "#008000" }] },
  ],
  [
    "gradients as the colour in the middle",
    drawing(
      '<wps:wsp><wps:spPr><a:gradFill><a:gsLst><a:gs pos="0"><a:schemeClr val="bg1"/></a:gs><a:gs pos="100000"><a:srgbClr val="0000FF"/></a:gs></a:gsLst></a:gradFill></wps:spPr></wps:wsp>',
    ),
    { shapes: [{ color: "#8080ff" }] },
  ],
  [
    "lettering with a gradient that starts white",
    '<w:pict><v:shape type="#_x0000_t136" style="width:1in;height:1in"><v:fill type="gradient" color2="blue"/><v:textpath string="Sale"/></v:shape></w:pict>',
    { shapes: [{ color: "#8080ff", lettering: { text: "Sale" } }] },
  ],
  [
    "lettering with a rainbow gradient",
    '<w:pict><v:shape type="#_x0000_t136" style="width:1in;height:1in" fillcolor="white"><v:fill type="gradient" color2="blue" colors="0 white;16384f red;49152f lime;1 blue"/><v:textpath string="Sale"/></v:shape></w:pict>',
    { shapes: [{ color: "#808000" }] },
  ],
  ["a chart", drawing("<c:chart/>"), { shapes: [{ place: { width: 200, height: 100 } }] }],
  [
    "a scaled and mirrored group",
    drawing(
      `<wpg:wgp><wpg:grpSpPr><a:xfrm flipH="1">${corner("chOff", 10, 10)}${size("a:chExt", 100, 100)}</a:xfrm></wpg:grpSpPr><wps:wsp><wps:spPr><a:xfrm>${corner("off", 10, 30)}${size("a:ext", 20, 50)}</a:xfrm></wps:spPr></wps:wsp></wpg:wgp>`,
    ),
    { shapes: [{ place: { x: 160, y: 20, width: 40, height: 50, flipH: true } }] },
  ],
  [
    "a floating VML text box",
    `<w:pict><v:shape type="#_x0000_t202" style="position:absolute;margin-top:6pt;width:75pt;height:1in;z-index:-5;mso-position-horizontal:right" fillcolor="red [3204]"><v:textbox inset=",0,,3pt">${words("box")}</v:textbox><w10:wrap type="square" anchorx="page"/></v:shape></w:pict>`,
    {
      extent: { cx: 100, cy: 96 },
      positionH: { relativeFrom: "page", align: "right" },
      positionV: { relativeFrom: "paragraph", posOffset: 8 },
      behindDoc: true,
      wrap: { wrapText: "bothSides", distL: 12 },
      shapes: [
        { text: "box", color: "#ff0000", geometry: rectangleGeometry, textBox: { insets: { l: 9.6, t: 0, b: 4 } } },
      ],
    },
  ],
  [
    "a VML group with a rising line and a path",
    `<w:pict><v:group style="width:150pt;height:75pt" coordorigin="100,0" coordsize="400,400"><v:line from="100,400" to="300,200"/><v:shape style="left:100;width:400;height:400" coordsize="10,10" path="m,l10,r,5xe"/><v:oval style="visibility:hidden"/></v:group></w:pict>`,
    {
      shapes: [
        {
          place: { x: 0, y: 50, width: 100, height: 50 },
          geometry: {
            path: [
              ["move", 0, 1],
              ["line", 1, 0],
            ],
          },
        },
        { geometry: { path: [["move", 0, 0], ["line", 1, 0], ["line", 1, 0.5], ["close"]] } },
      ],
    },
  ],
  ["a horizontal rule", `<w:pict><v:rect style="width:0;height:1.5pt" o:hr="t"/></w:pict>`, { lineShare: 1 }],
])("a page displays %s, which is saved unchanged", async (_, element, expected) => {
  const body = `<w:p><w:r>${element}</w:r></w:p>`;
  let displayed: object | undefined;
  const saved = await openAndSave(body, { change: (document) => void (displayed = describeFigure(document)) });
  expect(displayed).toMatchObject(expected);
  // Compares the markup as text, so a reordered attribute or a dropped element fails the row even
  // if the display is right.
  expect(saved.body).toContain(body);
});

it("keeps comments and fields in text boxes and notes separate from those of the text", async () => {
  // The field begins but has no end. If a text box or a note shared its open fields with the text
  // around it, this one would carry over.
  const commented = (id: number) =>
    `<w:p><w:commentRangeStart w:id="${id}"/><w:r><w:fldChar w:fldCharType="begin"/></w:r><w:commentRangeEnd w:id="${id}"/><w:r><w:commentReference w:id="${id}"/></w:r></w:p>`;
  const box = `<w:r><w:pict><v:rect><v:textbox><w:txbxContent>${commented(7)}</w:txbxContent></v:textbox></v:rect></w:pict></w:r>`;
  // The box and the footnote reference are in the same hyperlink, which has to stay in one piece
  // around them.
  const link = `<w:hyperlink w:anchor="a">${box}<w:r><w:footnoteReference w:id="1"/></w:r></w:hyperlink>`;
  const footnotes = `<w:footnotes><w:footnote w:id="1">${commented(9)}</w:footnote></w:footnotes>`;
  // The text of a comment is its own id, so the last check can tell whether texts and ids still
  // belong together.
  const comment = (id: number) =>
    `<w:comment w:id="${id}" w:author="A"><w:p><w:r><w:t>${id}</w:t></w:r></w:p></w:comment>`;
  const comments = `<w:comments>${comment(7)}${comment(9)}</w:comments>`;
  const saved = await openAndSave(`<w:p>${link}</w:p>`, { parts: { footnotes, comments } });
  expect(saved.body).toContain(link);
  expect(saved.part("footnotes.xml")).toBe(footnotes);
  // Looks just for the ids with their texts, 7 before 9, and accepts any markup between them. The
  // `s` flag lets the dots match line breaks too.
  expect(saved.part("comments.xml")).toMatch(/w:id="7".*>7<.*w:id="9".*>9</s);
});
