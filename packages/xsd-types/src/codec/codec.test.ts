/*
 * Tests the conversion of raw XML trees to typed elements and back, at once and in steps. Most
 * cases build a small raw tree, read it as a named type, and compare either the typed result or
 * the tree that is written from it. The schema modules are imported only for their side effects,
 * and two tests add tiny schemas of their own through `table`.
 */
import { describe, expect, it, vi } from "vitest";
import "../spreadsheet.ts";
import "../text.ts";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { runToEnd } from "@zorvy/utils";
import type { TypedElement } from "../types/TypedElement.ts";
import { get, table } from "../types/table.ts";
import { dataDeserialize, dataDeserializeDeferred } from "./dataDeserialize.ts";
import { dataSerialize, dataSerializeDeferred } from "./dataSerialize.ts";

/** Creates a raw element from its tag, attributes, and text or child elements. */
function raw(tag: string, attributes: Record<string, unknown> = {}, ...content: (string | OOJSON)[]): OOJSON {
  const element: OOJSON = { t_: tag, ...attributes };
  // The first item decides: if it is a string, it becomes the text and later items are ignored.
  // Without content, neither `v_` nor `c_` is set, which matters where trees are compared with
  // `toEqual`.
  if (typeof content[0] === "string") element.v_ = content[0];
  else if (content.length) element.c_ = content as OOJSON[];
  return element;
}

const read = (element: OOJSON, type: string) => dataSerialize(element, get(type));
const write = (element: TypedElement, type: string) => dataDeserialize(element, get(type));
/**
 * Reads and writes twice, so a test also fails if the first output can't be read back to the same
 * result.
 */
const rewrite = (element: OOJSON, type: string) => write(read(write(read(element, type), type), type), type);
const side = (name: string, width: number) => raw(`w:${name}`, { "w:w": `${width}` });
const run = (text: string) => raw("w:r", {}, raw("w:t", {}, text));

describe("reading", () => {
  it("converts attributes, single elements and lists to typed values", () => {
    // Lengths become pixels: 720 twips are half an inch, which is 48 pixels at 96 per inch. The
    // element `w:b` shows that "Off" is read as false, and `w:keepNext` that a missing value means
    // true.
    const paragraph = raw(
      "w:p",
      { "w14:paraId": "0A", "qix:_id": "7", "w:rsidR": "00" },
      raw("w:pPr", {}, raw("w:keepNext"), raw("w:ind", { "w:left": "720" }), raw("w:jc", { "w:val": "left" })),
      raw("w:r", {}, raw("w:rPr", {}, raw("w:b", { "w:val": "Off" })), raw("w:t", { "xml:space": "preserve" }, "R&D ")),
    );
    // Single elements such as `pPr` become members, while repeatable ones go to `children`. "left"
    // turns into "start" both as the name of an indent and as the value of `jc`.
    expect(read(paragraph, "w:CT_P")).toMatchObject({
      __type: "w:CT_P",
      __tag: "p",
      __prefix: "w",
      paraId: "0A",
      _id: "7",
      rsidR: "00",
      pPr: { __type: "w:CT_PPr", keepNext: { val: true }, ind: { start: 48 }, jc: { val: "start" } },
      children: [
        {
          __type: "w:CT_R",
          rPr: { children: [{ __tag: "b", val: false }] },
          children: [{ __tag: "t", space: "preserve", content: "R&D " }],
        },
      ],
    });
  });

  it("joins the bodies of a document with several bodies", () => {
    const body = (text: string, ...more: OOJSON[]) => raw("w:body", {}, raw("w:p", {}, run(text)), ...more);
    // Only the first body has a `sectPr`. It must survive although a second body follows, and the
    // paragraphs of both must end up in one list.
    const { body: joined } = read(raw("w:document", {}, body("one", raw("w:sectPr")), body("two")), "w:CT_Document");
    expect(joined).toMatchObject({ sectPr: {}, children: [{ __tag: "p" }, { __tag: "p" }] });
  });

  // In each row the side with 720 wins, whatever the order: it has the name that is replaced on
  // reading, and its value goes to the equivalent member. Thus `left` beats `start` for indents,
  // but `start` beats `left` for borders. The borders keep "w:w" as a string, because their type
  // has no such attribute.
  it.each<[string, string, OOJSON, object]>([
    ["w:CT_Ind", "left", raw("w:ind", { "w:start": "100", "w:left": "720" }), { start: 48 }],
    ["w:CT_Ind", "left", raw("w:ind", { "w:left": "720", "w:start": "100" }), { start: 48 }],
    ["w:CT_TcMar", "right", raw("w:tcMar", {}, side("right", 720), side("end", 100)), { end: { w: 48 } }],
    [
      "w:CT_TcBorders",
      "start",
      raw("w:tcBorders", {}, side("start", 720), side("left", 100)),
      { left: { "w:w": "720" } },
    ],
    [
      "w:CT_TblBorders",
      "end",
      raw("w:tblBorders", {}, side("right", 100), side("end", 720)),
      { right: { "w:w": "720" } },
    ],
  ])("uses one of two equivalent names for a side of %s: %s", (type, _name, element, expected) => {
    expect(read(element, type)).toMatchObject(expected);
  });

  it("keeps invalid values separately from typed ones, with a single warning", () => {
    const warn = vi.fn();
    // Both tabs have an invalid position, but only the first one is reported, since the warning is
    // given once per attribute and type.
    const odd = raw("w:tabs", {}, raw("w:tab", { "w:val": "left", "w:pos": "far" }), raw("w:tab", { "w:pos": "off" }));
    const typed = dataSerialize(odd, get("w:CT_Tabs"), { warn });
    expect(warn.mock.calls).toEqual([['"far" is no twipPx, but stands as w:pos of w:CT_TabStop']]);
    // The invalid value stays under its qualified name, so `pos` is absent and code that expects a
    // number there never meets a string. `toEqual` makes sure that no other member has been added.
    expect(typed.children![0]).toEqual({
      __type: "w:CT_TabStop",
      __tag: "tab",
      __prefix: "w",
      val: "left",
      "w:pos": "far",
    });
    // Writing has to restore the invalid values too, not just the valid ones.
    expect(write(typed, "w:CT_Tabs")).toEqual(odd);
  });

  it("distinguishes elements with the same name in different namespaces", () => {
    // This run contains text elements of two namespaces with the same local name. Only the math
    // one keeps its prefix in the typed tag, which is enough to write both back correctly.
    const mathRun = raw("m:r", {}, raw("w:rPr"), raw("m:t", {}, "x"), raw("w:t", {}, "y"));
    const typed = read(raw("m:oMath", {}, mathRun), "m:CT_OMath");
    expect(typed.children![0]).toMatchObject({
      __tag: "m:r",
      "w:rPr": {},
      children: [{ __tag: "m:t" }, { __tag: "t" }],
    });
    expect(write(typed, "m:CT_OMath").c_).toEqual([mathRun]);
  });

  it("pauses, with the same result", () => {
    // The body is long enough that neither direction can finish in its first step.
    const body = raw("w:body", {}, ...Array.from({ length: 3000 }, (_, index) => raw("w:p", {}, run(`${index}`))));
    const task = dataSerializeDeferred(body, get("w:CT_Body"));
    expect(task.next().done).toBe(false);
    let step = task.next();
    while (!step.done) step = task.next();
    // Pausing must not influence the result, so the stepwise reading is compared with the one that
    // runs through.
    expect(step.value).toEqual(read(body, "w:CT_Body"));
    const writing = dataDeserializeDeferred(step.value, get("w:CT_Body"));
    expect(writing.next().done).toBe(false);
  });

  it("pauses within a long list, and keeps its position among the attributes", () => {
    // There is only one element here, so a pause can come only from within the conversion of its
    // list of 5000 references.
    const cells = Array.from({ length: 5000 }, (_, index) => `A${index + 1}`).join(" ");
    const selection = raw("s:selection", { pane: "topLeft", sqref: cells, activeCell: "A1" });
    const reading = dataSerializeDeferred(selection, get("s:CT_Selection"));
    expect(reading.next().done).toBe(false);
    const typed = runToEnd(reading);
    expect(typed.sqref).toHaveLength(5000);
    const writing = dataDeserializeDeferred(typed, get("s:CT_Selection"));
    expect(writing.next().done).toBe(false);
    // Comparing entries also checks their order, which `toEqual` on the objects themselves would
    // ignore. `sqref` has to stay between `pane` and `activeCell`, even though its conversion is
    // interrupted.
    expect(Object.entries(runToEnd(writing))).toEqual(Object.entries(selection));
  });
});

describe("rewriting", () => {
  it("keeps an element without a field under its own name, with or without a prefix", () => {
    // The tag "style" equals the name of an attribute of the same element, so the two must not
    // overwrite each other as members.
    const box = (tag: string) => raw("v:textbox", { style: "a" }, raw(tag, { style: "b" }));
    for (const tag of ["div", "style", "w14:x"]) expect(rewrite(box(tag), "v:CT_Textbox")).toEqual(box(tag));
  });

  // The attributes `children`, `content` and ":odd" would clash with the typed element's own
  // members or with the marker for such clashes. They get a leading colon on reading, so ":odd"
  // becomes "::odd", and lose exactly one on writing.
  it.each<[string, OOJSON]>([
    ["w:CT_TextScale", raw("w:w", { "w:val": "100%" })],
    ["w:CT_TcBorders", raw("w:tcBorders", {}, raw("w:top", { "w:val": "nil" }), raw("w:left", { "w:val": "nil" }))],
    ["w:CT_TblBorders", raw("w:tblBorders", {}, raw("w:left", { "w:val": "single", "w:sz": "4" }))],
    ["w:CT_Text", raw("w:t", { "unk1:x": "1", children: "a", content: "b", ":odd": "c" }, "text")],
    ["w:CT_P", raw("w:p", {}, raw("w:pPr"), raw("unk1:x", { a: "true" }, raw("unk1:y", {}, " ")), run("a"))],
  ])("keeps the content of %s", (type, element) => {
    expect(rewrite(element, type)).toEqual(element);
  });

  it("writes elements in the order of their type, without changing the typed ones", () => {
    // `sectPr` is listed before `children` but must be written after them. The table has no tag
    // and is recognised by its type alone.
    const body: TypedElement = {
      __type: "w:CT_Body",
      __tag: "body",
      sectPr: { titlePg: { val: true } },
      children: [
        { __tag: "p", children: [] },
        { __type: "w:CT_Tbl", children: [] },
      ],
    };
    // The copy is taken before writing, so that the last line can detect any change to the input.
    const before = structuredClone(body);
    expect(write(body, "w:CT_Body")).toEqual(
      raw("w:body", {}, raw("w:p"), raw("w:tbl"), raw("w:sectPr", {}, raw("w:titlePg", { "w:val": "1" }))),
    );
    expect(body).toEqual(before);
  });

  it("rounds lengths to whole units", () => {
    // A pixel is 15 twips, so 10.5 pixels are 157.5, which is written as 158.
    expect(write({ __tag: "tab", pos: 10.5 }, "w:CT_TabStop")).toEqual(raw("w:tab", { "w:pos": "158" }));
  });
});

describe("markup compatibility", () => {
  const picture = raw("w:pict", {}, raw("v:rect", { id: "a" }));
  const modern = raw("mc:Choice", { Requires: "wps" }, raw("w:drawing"));
  // The choice requires "wps", which the reader doesn't accept here, so the fallback with the
  // picture is what the typed run shows.
  const alternatives = raw("mc:AlternateContent", {}, modern, raw("mc:Fallback", {}, picture));

  it("reads the supported branch and writes all branches back", () => {
    const element = raw("w:r", {}, raw("w:t", {}, "a"), alternatives, raw("w:t", {}, "b"));
    const typed = read(element, "w:CT_R");
    expect(typed.children!.map((child) => child.__tag)).toEqual(["t", "pict", "t"]);
    // Unchanged content brings back both branches, including the drawing that was never shown as a
    // typed child.
    expect(rewrite(element, "w:CT_R")).toEqual(element);

    // Setting an id alone doesn't count as a change of content, so the alternatives are still
    // written as they were.
    typed.children![1]!._id = "5";
    expect(write(typed, "w:CT_R")).toEqual(element);

    // Once the content has changed, the old branches no longer match it. Only the edited picture
    // is written, without the alternatives around it, and now with its id.
    typed.children![1]!.children = [];
    expect(write(typed, "w:CT_R").c_![1]).toEqual(raw("w:pict", { "qix:_id": "5" }));
  });

  // A choice is taken only if all its required prefixes are understood, and its content then
  // replaces the alternatives in the list. With neither a suitable choice nor a fallback, the
  // alternatives themselves stay as one child.
  it.each<[string, OOJSON, string[]]>([
    ["the first choice that is understood", raw("mc:Choice", { Requires: "w14 wpg" }, run("b"), run("c")), ["r", "r"]],
    ["what none of the branches stands for", raw("mc:Choice", { Requires: "unk1" }, run("b")), ["AlternateContent"]],
  ])("keeps %s", (_, branch, tags) => {
    const element = raw("w:p", {}, run("a"), raw("mc:AlternateContent", {}, branch), run("z"));
    const typed = read(element, "w:CT_P");
    // The outer runs are cut off, leaving just what stands for the alternatives.
    expect(typed.children!.slice(1, -1).map((child) => child.__tag)).toEqual(tags);
    expect(rewrite(element, "w:CT_P")).toEqual(element);
  });

  it("keeps all branches at their position if it must not choose one", () => {
    const element = raw("w:r", {}, raw("w:t", {}, "a"), alternatives);
    const typed = dataSerialize(element, get("w:CT_R"), { processAlternateContent: false });
    expect(typed.children!.map((child) => child.__tag)).toEqual(["t", "AlternateContent"]);
    expect(write(typed, "w:CT_R")).toEqual(element);

    // A tiny schema with two single elements in a fixed order. The unresolved alternatives contain
    // a `b` and take its position, so they are written after `a` and `b`.
    table("z", "plain", `CT_Parts 0 a>CT_Part ; 1 b>CT_Part\nCT_Part`);
    const branch = { __tag: "Choice", __prefix: "mc", children: [{ __tag: "b" }] };
    const built = { __tag: "AlternateContent", __prefix: "mc", children: [branch] };
    const written = write({ __tag: "parts", a: {}, b: {}, children: [built] }, "z:CT_Parts");
    expect(written.c_!.map(({ t_ }) => t_)).toEqual(["z:a", "z:b", "mc:AlternateContent"]);
  });

  it("reads the content of elements whose content must be processed, and keeps these elements", () => {
    // The unknown element is passed over on reading and its run appears beside the ordinary one,
    // yet writing must put the run back inside it.
    const element = raw("w:p", { "mc:ProcessContent": "unk1:*" }, raw("unk1:mark", { a: "1" }, run("a")), run("b"));
    expect(read(element, "w:CT_P").children!.map((child) => child.__tag)).toEqual(["r", "r"]);
    expect(rewrite(element, "w:CT_P")).toEqual(element);
  });
});

it("identifies a child without a tag by its type, if only one element has this type", () => {
  // `CT_A` belongs to one element only, so the tag can be derived from it. `CT_B` belongs to both
  // `two` and `three`, and writing throws rather than choosing between them.
  table("y", "plain", `CT_List 0* one>CT_A two>CT_B three>CT_B\nCT_A\nCT_B`);
  expect(write({ __tag: "list", children: [{ __type: "y:CT_A" }] }, "y:CT_List").c_).toEqual([raw("y:one")]);
  expect(() => write({ __tag: "list", children: [{ __type: "y:CT_B" }] }, "y:CT_List")).toThrow("is not qualified");
});
