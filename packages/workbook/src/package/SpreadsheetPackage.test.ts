/*
 * Saves small workbooks built from XML strings and checks which parts of the package change, what
 * they contain and whether they can be opened again. Most tests go through `outcome`: it opens a
 * fixture, applies an edit to a draft, saves the result, and compares the part texts with those of
 * the original file. Tests that look below that level create a `SpreadsheetPackage` themselves,
 * from the model and source that `readSpreadsheetPackage` returns. The fixture `rich` is shared
 * but never edited, since each test packs it into a new file or spreads it into a new object.
 */
import { ArchiveReader, archiveOfParts, joinBytes } from "@zorvy/core-contracts";
import { namespaceByPrefix } from "@zorvy/ooxml-transformer";
import { runToEnd, toBase64, unwrap } from "@zorvy/utils";
import { describe, expect, test } from "vitest";
import type { SpreadsheetModel } from "../model/SpreadsheetModel.ts";
import { createFromObject } from "../nodes/createFromObject.ts";
import type { AnyNode } from "../nodes/NodePlan.ts";
import {
  type FixturePart,
  openWorkbook,
  partTextsOf,
  readWorkbook,
  saveAndReopen,
  savedPartTexts,
  saveWorkbook,
  type WorkbookFixture,
  workbookFile,
} from "../testing/openWorkbook.ts";
import { type ModelPath, WorkbookDraft } from "../WorkbookDraft.ts";
import { createEmptySpreadsheet } from "./createEmptySpreadsheet.ts";
import { readSpreadsheetPackage } from "./readSpreadsheetPackage.ts";
import { SpreadsheetPackage } from "./SpreadsheetPackage.ts";

const SHEET = "xl/worksheets/sheet1.xml";
/**
 * The number 7 leaves the lower ones free, so a test can tell a new drawing, which becomes
 * `drawing1.xml`, from the original one, which must keep its name.
 */
const DRAWING = "xl/drawings/drawing7.xml";
const VML = "xl/drawings/vmlDrawing1.vml";
const office = "http://schemas.openxmlformats.org/officeDocument/2006/relationships";
const bytes = (text: string) => new TextEncoder().encode(text);

const anchor = (object: string) => `<xdr:absoluteAnchor>${object}<xdr:clientData/></xdr:absoluteAnchor>`;
/**
 * The id has to match the `id` given to `chart` below, because the drawing finds its charts
 * through its own relationships.
 */
const frame = (id: string) =>
  `<xdr:graphicFrame><a:graphic><a:graphicData uri="chart"><c:chart r:id="${id}"/></a:graphicData></a:graphic></xdr:graphicFrame>`;
const picture = (id: string) => `<xdr:pic><xdr:blipFill><a:blip r:embed="${id}"/></xdr:blipFill></xdr:pic>`;
/**
 * Both charts of the fixture have the same content and yet are separate parts. The
 * `roundedCorners` element gives a test something to delete inside a chart.
 */
const chart = (id: string): FixturePart => ({
  content: '<c:chartSpace><c:roundedCorners val="0"/></c:chartSpace>',
  type: "chart",
  from: DRAWING,
  id,
});
const note = '<v:shape id="note"><x:ClientData ObjectType="Note"><x:Row>0</x:Row></x:ClientData></v:shape>';
/**
 * The text is inserted without escaping, so a test can put HTML such as an unclosed `<br>` into
 * the shape.
 */
const button = (text: string) =>
  `<v:shape id="button"><v:textbox style="a">${text}</v:textbox><x:ClientData ObjectType="Button"/></v:shape>`;
/**
 * Returns bytes, so the content needn't be well-formed. One test passes a shape that is never
 * closed.
 */
const vml = (shapes: string) =>
  bytes(
    `<xml xmlns:v="urn:schemas-microsoft-com:vml" xmlns:x="urn:schemas-microsoft-com:office:excel">${shapes}</xml>`,
  );

/** A sheet that refers to most kinds of parts, and a plain second one. */
const rich = {
  sheets: {
    Rich: `<sheetData><row r="1"><c r="A1" t="s"><v>0</v></c><c r="B1"><f>1+1</f><v>2</v></c></row></sheetData>
      <hyperlinks><hyperlink ref="A1" r:id="gone"/></hyperlinks><pageSetup r:id="rId2"/><drawing r:id="rId1"/>
      <legacyDrawing r:id="rId4"/><tableParts><tablePart r:id="rId5"/></tableParts>`,
    Plain: "",
  },
  strings: ["a"],
  parts: {
    [DRAWING]: {
      content: `<xdr:wsDr>${anchor(frame("rId1"))}${anchor(`<xdr:grpSp>${frame("rId2")}</xdr:grpSp>`)}
        ${anchor(picture("rId3"))}
        <mc:AlternateContent><mc:Choice Requires="a14">${anchor(picture("rId3"))}</mc:Choice><mc:Fallback/></mc:AlternateContent>
        </xdr:wsDr>`,
      type: "drawing",
      from: SHEET,
    },
    "xl/printerSettings/settings1.bin": { content: bytes("printer"), type: `${office}/printerSettings`, from: SHEET },
    "xl/comments1.xml": {
      content:
        '<comments><authors/><commentList><comment ref="A1" authorId="0"><text/></comment></commentList></comments>',
      type: "comments",
      from: SHEET,
    },
    [VML]: { content: vml(note), type: "vmlDrawing", from: SHEET },
    "xl/tables/table1.xml": { content: '<table id="1" displayName="T" ref="A1:A2"/>', type: "table", from: SHEET },
    "xl/charts/chart1.xml": chart("rId1"),
    "xl/charts/chart2.xml": chart("rId2"),
    "xl/charts/style1.xml": { content: bytes("<style/>"), type: `${office}/chartStyle`, from: "xl/charts/chart1.xml" },
    "xl/media/image1.png": { content: bytes("old"), type: "image", from: DRAWING },
    "xl/calcChain.xml": { content: '<calcChain><c r="B1" i="1"/></calcChain>', type: "calcChain" },
  },
} satisfies WorkbookFixture;

/**
 * The anchors of the first sheet. In `rich`, index 0 is the chart `rId1`, 1 is the group with the
 * chart `rId2`, and 2 is the picture `rId3`.
 */
const ANCHORS = ["worksheet", 0, "drawing", "wsDr", "anchors"];
/**
 * The sheet entries of the workbook part. They run parallel to the `worksheet` list, so an edit
 * that adds, removes or moves a sheet must do the same in both.
 */
const SHEETS = ["workbook", "sheets", "sheet"];

/**
 * The result is ignored, so an edit can be a single expression: an assignment, a `delete`, or an
 * array literal that runs several steps in order.
 */
type Edit = (at: (...path: ModelPath) => AnyNode, draft: WorkbookDraft) => unknown;

/**
 * The model passed in must stay as it is, because tests go on to save it or derive further edits
 * from it.
 */
function edited(model: SpreadsheetModel, edit: Edit): SpreadsheetModel {
  const draft = new WorkbookDraft(model);
  // Each call of `at` asks the draft for a node that may be changed. The path must exist, as the
  // assertion hides a missing node until it is used.
  edit((...path) => draft.writable(path)!, draft);
  return draft.finish();
}

/** Returns how a save after an edit changes the parts of a file, except relationships and content types. */
async function outcome(fixture: WorkbookFixture, edit: Edit) {
  const file = await workbookFile(fixture);
  const model = edited(await openWorkbook(file), edit);
  // Saving without `rewritesAll` matters here: otherwise parts could differ from the file merely
  // because they were written anew.
  const [before, after] = [partTextsOf(file), savedPartTexts(model)];
  // Takes the paths of both sides, so that added and removed parts are both found. The pattern
  // drops the `.rels` parts and `[Content_Types].xml`.
  const paths = [...new Set([...Object.keys(before), ...Object.keys(after)])].filter((path) => !/rels$|^\[/.test(path));
  const signOf = (path: string) => (!(path in before) ? "+" : path in after ? "" : "-");
  // `slice(3)` cuts off `xl/`. For example, `xl/charts/chart3.xml` that exists only after the save
  // becomes `+charts/chart3.xml`, a removed part starts with `-`, and a part whose text differs
  // has no sign.
  const changes = paths.filter((path) => before[path] !== after[path]).map((path) => signOf(path) + path.slice(3));
  // The default sort puts `+` before `-` and both before letters, so expected lists have to give
  // added parts first, then removed ones, then changed ones.
  return { changes: changes.sort(), parts: after, reopened: await saveAndReopen(model) };
}

/**
 * Returns an anchor whose picture is embedded in the model as base64 rather than held as a stub
 * for a part of the opened file. Two calls with the same text give separate nodes with equal
 * content.
 */
function newPicture(text: string) {
  const content = { t_: "embedded", contents: toBase64(bytes(text)) } as const;
  const blip = { content, contentType: "image/png", contentExtension: "png" };
  return createFromObject("xdr:CT_Drawing", { anchors: [{ t_: "xdr_absoluteAnchor", pic: { blipFill: { blip } } }] })
    .anchors[0]!;
}

describe("a save writes only the parts affected by", () => {
  test.each<[string, Edit, string[]]>([
    ["no edit", () => {}, []],
    [
      "undone edits",
      (at, draft) => {
        // Takes the last anchor out and puts the same node back, so the list is writable but ends
        // up as it was.
        at(...ANCHORS).push(at(...ANCHORS).pop());
        // Merely asking for a writable node, here and in the next line, must not count as a
        // change.
        at("styleSheet", "cellXfs", "xf", 0);
        at("sst", "si");
        draft.cells(0)!.setCell(5, 5, { f: { v_: "1" } });
        // Passing `undefined` removes the cell again. Neither the sheet nor the calculation chain
        // may keep a trace of the formula that was there for a moment.
        draft.cells(0)!.setCell(5, 5, undefined);
      },
      [],
    ],
    ["a value", (_, draft) => draft.cells(0)!.setCell(3, 0, { v: { v_: "1" } }), ["worksheets/sheet1.xml"]],
    ["the text of a formula", (_, draft) => draft.cells(0)!.setFormula(0, 1, { v_: "3" }), ["worksheets/sheet1.xml"]],
    [
      "a moved formula",
      (_, draft) => draft.cells(0)!.insert([0, -1, 0, -1], "down"),
      ["-calcChain.xml", "worksheets/sheet1.xml"],
    ],
    [
      "a chart in a group",
      (at) => delete at(...ANCHORS, 1, "grpSp", "objects", 0, "graphic", "graphicData", "chartSpace").roundedCorners,
      ["charts/chart2.xml"],
    ],
    [
      "a deleted chart, whose own parts are removed",
      (at) => at(...ANCHORS).shift(),
      ["-charts/chart1.xml", "-charts/style1.xml", "drawings/drawing7.xml"],
    ],
    [
      "a deleted picture that alternate content still shows",
      (at) => at(...ANCHORS).splice(2, 1),
      ["drawings/drawing7.xml"],
    ],
    [
      "a copied chart",
      (at) => at(...ANCHORS).push(at(...ANCHORS)[0]),
      ["+charts/chart3.xml", "+charts/style2.xml", "drawings/drawing7.xml"],
    ],
    [
      "a table that moves to another sheet",
      (at) => at("worksheet", 1, "tableParts", "tablePart").push(at("worksheet", 0, "tableParts", "tablePart").pop()),
      ["+tables/table2.xml", "-tables/table1.xml", "worksheets/sheet1.xml", "worksheets/sheet2.xml"],
    ],
    [
      "deleting the last note",
      (at) => {
        // A note is stored twice, as a comment and as a shape in the old drawing. Both have to go
        // before both parts can be removed.
        at("worksheet", 0, "comments", "commentList", "comment").pop();
        at("worksheet", 0, "legacyDrawing", "vml", "shapes").pop();
      },
      ["-comments1.xml", "-drawings/vmlDrawing1.vml", "worksheets/sheet1.xml"],
    ],
    [
      "a format whose font needs a theme, which the file lacks",
      (at) => at("styleSheet", "cellXfs", "xf").push({}),
      ["+theme/theme1.xml", "styles.xml"],
    ],
  ])("%s", async (_, edit, changes) => {
    // The file is built and opened again for each case, so no case sees the edits of another.
    expect((await outcome(rich, edit)).changes).toEqual(changes);
  });
});

/**
 * Gives a sheet a default row height of 15, which the second edit below changes to 30.
 */
const FORMAT = '<sheetFormatPr defaultRowHeight="15"/><sheetData/>';

test("the next save reuses the sheets and shared strings that haven't changed, with all their bytes", async () => {
  const archive = unwrap(ArchiveReader.open(await workbookFile({ sheets: { One: FORMAT, Two: "" }, strings: ["a"] })));
  const { model, source } = unwrap(await readSpreadsheetPackage(archive));
  // One instance serves all the writes below, because it keeps the map of large parts that it
  // hands to each writer. A new instance would start with an empty map and have nothing to reuse.
  const spreadsheet = new SpreadsheetPackage(model, source);
  const write = (state: SpreadsheetModel) => {
    // With `rewritesAll`, unchanged parts aren't copied from the opened file, so any reuse seen
    // here comes from an earlier write.
    const parts = runToEnd(spreadsheet.fromModelDeferred(state, { rewritesAll: true }));
    // Keeps the part objects themselves, since reuse is checked by identity, and next to them
    // their bytes as strings to compare the content.
    const pieces = ["worksheets/sheet1", "worksheets/sheet2", "sharedStrings"].map((name) => parts[`xl/${name}.xml`]);
    return { pieces, texts: pieces.map((part) => joinBytes([...(part as Iterable<Uint8Array>)]).toString()) };
  };
  const before = write(model);
  // The flags stand for the first sheet, the second sheet and the shared strings, and say whether
  // each is reused. The third edit makes a cell refer to a string, so it affects the strings as
  // well as the sheet.
  const edits: [Edit, boolean[]][] = [
    [(_, draft) => draft.cells(1)!.setCell(0, 0, { v: { v_: "1" } }), [true, false, true]],
    [(at) => (at("worksheet", 0, "sheetFormatPr").defaultRowHeight = 30), [false, true, true]],
    [(_, draft) => draft.cells(0)!.setCell(0, 0, { t: "s", v: { v_: "0" } }), [false, true, false]],
  ];
  for (const [edit, areSame] of edits) {
    // The previous round ended with a write of an edited model. Writing the unedited one first
    // means that `same` follows a write of the same state.
    write(model);
    const same = write(model);
    // Reused pieces must still yield all their bytes after having been read before, and earlier
    // edits must not show up in the original model.
    expect(same.texts).toEqual(before.texts);
    const after = write(edited(model, edit));
    expect(after.pieces.map((part, index) => part === same.pieces[index])).toEqual(areSame);
    // The texts must differ exactly where the objects do, so a piece is neither reused with
    // outdated content nor written again without need.
    expect(after.texts.map((text, index) => text === same.texts[index])).toEqual(areSame);
  }
});

test("deleting a sheet removes all parts that only it referred to", async () => {
  // Removes the sheet's content and its entry in the workbook, which are separate lists.
  const { parts } = await outcome(rich, (at) => [at("worksheet").shift(), at(...SHEETS).shift()]);
  // The second sheet keeps the name `sheet2.xml` although it is now the first. The calculation
  // chain goes too, as its only entry was for the deleted sheet's formula.
  expect(Object.keys(parts).filter((path) => /^xl\/(?!_rels)/.test(path))).toEqual([
    "xl/workbook.xml",
    "xl/worksheets/sheet2.xml",
    "xl/styles.xml",
    "xl/sharedStrings.xml",
  ]);
  expect(parts["[Content_Types].xml"]).not.toContain("sheet1");
});

test("a copied sheet gets its own parts but shares pictures, and the original keeps its part names", async () => {
  const { changes, reopened, parts } = await outcome(rich, (at) => {
    // Puts the same node into the list twice, at 0 and 1. The save has to write it as two sheets,
    // each with its own parts.
    at("worksheet").unshift(at("worksheet")[0]);
    // Spreading keeps the other fields of the original's entry. The name and `sheetId` are
    // replaced because both must be unique within a workbook.
    at(...SHEETS).unshift({ ...at(...SHEETS)[0], name: "Copy", sheetId: 3 });
    // Index 0 is the copy. The original must keep its table, which the list below confirms by
    // naming neither a table nor `worksheets/sheet1.xml`.
    at("worksheet", 0, "tableParts", "tablePart").pop();
  });
  // New parts take free numbers: charts 1 and 2 exist, so the copies are 3 and 4, while the
  // drawing gets 1 because only 7 is taken. No picture is added.
  expect(changes.join(" ")).toBe(
    "+charts/chart3.xml +charts/chart4.xml +charts/style2.xml +comments2.xml +drawings/drawing1.xml " +
      "+drawings/vmlDrawing2.vml +printerSettings/settings2.bin +worksheets/sheet3.xml -calcChain.xml workbook.xml",
  );
  // The copy comes first and has the new part. The original behind it still has `drawing7.xml`,
  // and the plain sheet has no drawing part.
  expect(reopened.worksheet.map((sheet) => sheet!.drawing.wsDr.part_)).toEqual([
    "xl/drawings/drawing1.xml",
    DRAWING,
    undefined,
  ]);
  expect(parts["xl/drawings/_rels/drawing1.xml.rels"]).toContain("media/image1.png");
});

test("equal pictures share a file, and an empty drawing leaves no element", async () => {
  const { changes, parts, reopened } = await outcome(rich, (at) => {
    // Has to be read before the drawing that contains it is replaced two lines below.
    const old = at(...ANCHORS)[2];
    // The two new pictures are separate objects with equal bytes, so they can only end up in one
    // file if their contents are compared.
    at("worksheet", 1, "drawing", "wsDr", "anchors").push(newPicture("new"), newPicture("new"), old);
    at("worksheet", 0, "drawing").wsDr = createFromObject("xdr:CT_Drawing");
  });
  // `image1.png` isn't listed, because the old picture that moved to the second sheet still uses
  // it. The pattern leaves out `vmlDrawing1.vml`, whose name has a capital D.
  expect(changes.filter((path) => /media|drawing\d/.test(path))).toEqual([
    "+drawings/drawing1.xml",
    "+media/image2.png",
    "-drawings/drawing7.xml",
  ]);
  expect(parts[SHEET]).not.toContain("<drawing");
  const blips = reopened.worksheet[1]!.drawing.wsDr.anchors.map(({ pic }) => pic!.blipFill!.blip!);
  // Equal pictures share the relationship as well as the file, and the old picture gets the next
  // id.
  expect(blips.map(({ embed }) => embed)).toEqual(["rId1", "rId1", "rId2"]);
  expect(blips[0]).toMatchObject({
    contentType: "image/png",
    content: { size: 3, hash: expect.stringMatching(/^11507a/) },
  });
});

test("a long list is written completely and in order", async () => {
  const refs = Array.from({ length: 1000 }, (_, at) => `A${at + 1}`);
  const links = refs.map((ref) => ({ ref, target: `https://example.com/${ref}` }));
  // The empty fixture still has a sheet with a list of links to push to, although its file
  // contains none.
  const { reopened } = await outcome({}, (at) => at("worksheet", 0, "hyperlinks", "hyperlink").push(...links));
  expect(reopened.worksheet[0]!.hyperlinks.hyperlink).toMatchObject(links);
});

test("links keep their relationships, and new ones get the lowest free ids", async () => {
  const LINKS = ["worksheet", 0, "hyperlinks", "hyperlink"];
  // After this save the list holds the unresolved link `gone` at index 0 and the links a, b and c
  // at 1 to 3. They have ids now, which the next edit must respect.
  const linked = await saveAndReopen(
    edited(await openWorkbook(rich), (at) =>
      at(...LINKS).push(...["a", "b", "c"].map((name) => ({ ref: "B2", target: `https://${name}.example/` }))),
    ),
  );
  const model = edited(linked, (at) => {
    // Changes the target of b, while the next line leaves c without any.
    at(...LINKS, 2).target = "mailto:d@example.com";
    delete at(...LINKS, 3).target;
  });
  // The sheet's own parts use `rId1` to `rId5`, so a, b and c were saved as `rId6` to `rId8`. The
  // link a keeps its id. The new target of b gets `rId9`, since 7 and 8 are still taken in the
  // opened file.
  expect((await saveAndReopen(model)).worksheet[0]!.hyperlinks.hyperlink.map(({ id, target }) => [id, target])).toEqual(
    [
      ["gone", undefined],
      ["rId6", "https://a.example/"],
      ["rId9", "mailto:d@example.com"],
      [undefined, undefined],
    ],
  );
  // The relationships that b and c had before must be gone, not just unused.
  expect(savedPartTexts(model)["xl/worksheets/_rels/sheet1.xml.rels"]).not.toMatch(/[bc]\.example/);
});

describe("controls stay in an old drawing", () => {
  const withDrawing = (shapes: string) => ({
    ...rich,
    parts: { ...rich.parts, [VML]: { ...rich.parts[VML], content: vml(shapes) } },
  });
  const SHAPES = ["worksheet", 0, "legacyDrawing", "vml", "shapes"];

  // The second value is the text expected after a rewrite and defaults to the first. In the last
  // case `<br>` and `&nbsp;`, which XML doesn't accept as they stand, become `<br/>` and `&#160;`.
  test.each([
    ["<div>Go</div>"],
    ["<div>Two<br/>lines</div>"],
    ["<div>Две<br>строки&nbsp;</div>", "<div>Две<br/>строки&#160;</div>"],
  ])("when its note is deleted: %s", async (text, written = text) => {
    const fixture = withDrawing(button(text) + note);
    // Without an edit the drawing is copied byte for byte, so even the HTML forms stay as they
    // were.
    expect((await outcome(fixture, () => {})).changes).toEqual([]);
    // The note comes after the button in the fixture, so `pop` removes the note and leaves the
    // control.
    const { parts } = await outcome(fixture, (at) => at(...SHAPES).pop());
    expect(parts[VML]).toContain(button(written));
    expect(parts[VML]).not.toContain("Note");
  });

  test("that can't be read at all", async () => {
    // Even adding a shape must not cause a write, as that would replace content that couldn't be
    // read. The original bytes are kept and the new shape isn't saved.
    const { changes } = await outcome(withDrawing("<v:shape>"), (at) =>
      at(...SHAPES).push(createFromObject("v:CT_Shape")),
    );
    expect(changes).toEqual([]);
  });
});

test("a changed control stays in the wrappers that hide it from older programs", async () => {
  const wrapped = (xml: string) =>
    `<mc:AlternateContent><mc:Choice Requires="x14">${xml}</mc:Choice></mc:AlternateContent>`;
  // Wraps both the list and the single control, so the save has to restore two levels of alternate
  // content.
  const controls = (name: string) =>
    wrapped(`<controls>${wrapped(`<control name="${name}" r:id="rId1"/>`)}</controls>`);
  const fixture: WorkbookFixture = {
    sheets: { Form: controls("Old") },
    parts: {
      "xl/control.xml": {
        content: '<x14:formControlPr fmlaLink="A1" lockText="1"/>',
        type: "controlProperties",
        from: SHEET,
      },
    },
  };
  const CONTROL = ["worksheet", 0, "controls", "control", 0];
  const { parts } = await outcome(fixture, (at) => {
    // The name is stored in the sheet and the linked cell in the control's own part, so the two
    // edits reach different files.
    at(...CONTROL).name = "New";
    at(...CONTROL, "formControlPr").fmlaLink = "A2";
  });
  // The order of attributes has no meaning in XML, so the name is moved to the front, if needed,
  // before comparing.
  expect(parts[SHEET]!.replace(/r:id="rId1" name="New"/, 'name="New" r:id="rId1"')).toContain(controls("New"));
  // The attribute that wasn't edited has to survive when the part is written again.
  expect(parts["xl/control.xml"]).toContain('lockText="1" fmlaLink="A2"');
});

test("a chart sheet keeps its parts with a new drawing, and an unsupported sheet keeps its relationship", async () => {
  const chartSheet = "xl/chartsheets/sheet1.xml";
  const fixture: WorkbookFixture = {
    parts: {
      "xl/workbook.xml": {
        content: `<workbook><sheets><sheet name="C" sheetId="1" r:id="chart"/><sheet name="M" sheetId="2" r:id="macro"/>
          <sheet name="S" sheetId="3" r:id="rId1"/></sheets></workbook>`,
        type: "officeDocument",
        from: "",
      },
      [chartSheet]: { content: '<chartsheet><drawing r:id="rId1"/></chartsheet>', type: "chartsheet", id: "chart" },
      "xl/macros.xml": { content: bytes("<macros/>"), type: `${office}/xlMacrosheet`, id: "macro" },
      "xl/drawings/drawing1.xml": { content: "<xdr:wsDr/>", type: "drawing", from: chartSheet },
    },
  };
  const { changes, reopened } = await outcome(fixture, (at) => {
    // Unsupported sheets take up places in the `worksheet` list too, so the ordinary sheet `S` is
    // at index 2.
    at("worksheet", 2, "drawing", "wsDr", "anchors").push(newPicture("new"));
    at(...SHEETS, 1).name = "Macros";
  });
  // The new drawing becomes `drawing2.xml`, because the chart sheet still uses `drawing1.xml`.
  // Nothing is removed, although the chart sheet and the macro sheet are unsupported.
  expect(changes).toEqual(["+drawings/drawing2.xml", "+media/image1.png", "workbook.xml", "worksheets/sheet1.xml"]);
  expect(reopened.workbook.sheets.sheet.map(({ unsupportedSheet_ }) => unsupportedSheet_)).toEqual([
    true,
    true,
    undefined,
  ]);
  expect(reopened.unsupported_.hasUnsupported).toBe(true);
});

test("rewriting all parts preserves their content and the model, and a second save is identical", async () => {
  const RELS = "xl/richData/richValueRel.xml";
  const parts: Record<string, FixturePart> = {
    ...rich.parts,
    "xl/metadata.xml": {
      content: `<metadata><metadataTypes count="1"><metadataType name="XLRICHVALUE" minSupportedVersion="1"/></metadataTypes>
        <futureMetadata name="XLRICHVALUE" count="1"><bk><extLst><ext uri="a"><rd:rvb i="0"/></ext></extLst></bk></futureMetadata>
        <valueMetadata count="1"><bk><rc t="1" v="0"/></bk></valueMetadata></metadata>`,
      type: "sheetMetadata",
    },
    "xl/richData/values.xml": {
      content: '<rd:rvData count="1"><rd:rv s="0"><rd:v>0</rd:v></rd:rv></rd:rvData>',
      type: "richValues",
    },
    "xl/richData/structures.xml": {
      content: '<rd:rvStructures count="1"><rd:s t="_localImage"><rd:k n="Id" t="i"/></rd:s></rd:rvStructures>',
      type: "richValueStructures",
    },
    "xl/richData/types.xml": {
      content: `<rd2:rvTypesInfo><rd2:global><rd2:keyFlags><rd2:key name="_Self"><rd2:flag name="ExcludeFromFile" value="1"/>
        </rd2:key></rd2:keyFlags></rd2:global></rd2:rvTypesInfo>`,
      type: "richValueTypes",
    },
    [RELS]: { content: '<xrvr:richValueRels><xrvr:rel r:id="rId1"/></xrvr:richValueRels>', type: "richValueRels" },
    "xl/media/image2.png": { content: bytes("cell"), type: "image", from: RELS },
    "xl/persons/person.xml": {
      content: '<sc:personList><sc:person displayName="A" id="1"/></sc:personList>',
      type: "persons",
    },
    "xl/threads.xml": {
      content: `<sc:ThreadedComments><sc:threadedComment ref="A1" personId="1" id="2"><sc:text>@A</sc:text><sc:mentions>
        <sc:mention mentionpersonId="1" mentionId="3" startIndex="0" length="2"/></sc:mentions></sc:threadedComment></sc:ThreadedComments>`,
      type: "threadedComments",
      from: SHEET,
    },
  };
  const model = await openWorkbook({ ...rich, parts });
  // Makes sure that these parts were read at all. Otherwise the comparison further down would also
  // succeed if both models lacked them.
  expect(model).toMatchObject({
    rvData: { rv: [{ v: [{ v_: "0" }] }] },
    rvStructures: { s: [{ t: "_localImage" }] },
    rvTypesInfo: { global: { keyFlags: { key: [{ name: "_Self" }] } } },
    richValueRels: { rel: [{ content: { size: 4 }, contentExtension: "png" }] },
    persons: { person: [{ id: "1" }] },
    worksheet: [{ threadedComments: { threadedComment: [{ id: "2" }] } }, {}],
  });
  // Returns the model as plain data without a few fields that may differ after a save. The reviver
  // drops a property at any depth when it returns `undefined`.
  const said = (model: SpreadsheetModel) =>
    JSON.parse(JSON.stringify(model), (name, value) =>
      /^(index|dimension|count|uniqueCount)$/.test(name) ? undefined : value,
    );
  // Taken before the first save, to show that saving leaves the model untouched.
  const before = JSON.stringify(model);
  const saved = saveWorkbook(model, { rewritesAll: true });
  expect(said(await openWorkbook(saved))).toEqual(said(model));
  expect(JSON.stringify(model)).toBe(before);
  // A save must not depend on an earlier one, so the bytes of the whole file have to be equal.
  expect(saveWorkbook(model, { rewritesAll: true })).toEqual(saved);
});

test("pictures in cells are restored, and their part is removed with the last one", async () => {
  const content = { t_: "embedded", contents: toBase64(bytes("cell")) } as const;
  const entry = {
    asset: { id: "1:0", content, contentType: "image/png", contentExtension: "png" },
    name: "A",
    index: 0,
  };
  const { reopened } = await outcome({}, (at) => Object.assign(at("zorvyRichData", "richData"), { key: entry }));
  // The picture went in as base64 and comes back as a stub for a part of the file, with the four
  // bytes of `cell` as its size.
  const stub = expect.objectContaining({ t_: "asset", size: 4 });
  expect(reopened.zorvyRichData.richData).toEqual({ key: { ...entry, asset: { ...entry.asset, content: stub } } });

  // Only the name changes here, so the picture has to be carried over through its stub, as its
  // bytes are no longer in the model.
  const renamed = await saveAndReopen(edited(reopened, (at) => (at("zorvyRichData", "richData", "key").name = "B")));
  expect(renamed.zorvyRichData.richData.key).toMatchObject({ name: "B", asset: { content: stub } });
  const emptied = edited(renamed, (at) => delete at("zorvyRichData", "richData").key);
  expect(Object.keys(savedPartTexts(emptied)).join()).not.toMatch(/richData|media/);
});

test("a file without styles and strings has defaults, which are written when they are needed", async () => {
  const { "xl/styles.xml": _, ...texts } = partTextsOf(await workbookFile());
  const model = await openWorkbook(await fileOf(texts));
  expect(model.styleSheet.fonts.font).toHaveLength(1);
  expect(model.theme.themeElements?.clrScheme).toBeDefined();
  // Defaults that nothing refers to stay out of the file, even when all parts are rewritten.
  expect(Object.keys(savedPartTexts(model, { rewritesAll: true })).join()).not.toMatch(/styles|theme|Strings/);

  // Adds a shared string and a cell format. The format brings in the styles, and these the theme,
  // which is why three parts are expected below.
  const needing = edited(model, (at) => [
    at("sst", "si").splice(0, 0, "a"),
    at("styleSheet", "cellXfs", "xf").push({}),
  ]);
  const reopened = await saveAndReopen(needing);
  expect([...reopened.sst.si]).toEqual(["a"]);
  expect(reopened).toMatchObject({
    sst: { part_: "xl/sharedStrings.xml" },
    styleSheet: { cellXfs: { xf: [{}, {}] }, part_: "xl/styles.xml" },
    theme: { part_: "xl/theme/theme1.xml" },
  });
});

test("a strict file is saved completely in the transitional form", async () => {
  // Turns `schemas.openxmlformats.org/officeDocument/2006/relationships` into
  // `purl.oclc.org/ooxml/officeDocument/relationships`. It runs on the text of all parts,
  // including relationships and content types.
  const toStrict = (text: string) =>
    text.replace(
      /schemas.openxmlformats.org\/(spreadsheetml|drawingml|officeDocument)\/2006/g,
      "purl.oclc.org/ooxml/$1",
    );
  const texts = Object.entries(partTextsOf(await workbookFile(rich))).map(([path, text]) => [path, toStrict(text)]);
  // There is no edit and no `rewritesAll`, yet no part with a strict namespace may simply be
  // copied.
  const saved = savedPartTexts(await openWorkbook(await fileOf(Object.fromEntries(texts))));
  expect(Object.keys(saved).sort()).toEqual(texts.map(([path]) => path).sort());
  expect(Object.values(saved).join()).not.toContain("purl.oclc.org");
});

test("changes made to the workbook's main part during opening are saved, and nothing else is written", async () => {
  const archive = unwrap(ArchiveReader.open(await createEmptySpreadsheet()));
  const { model, source } = unwrap(
    await readSpreadsheetPackage(archive, { prepareWorkbook: (root) => root.c_!.push({ t_: "qix:docId" }) }),
  );
  const parts = Object.entries(runToEnd(new SpreadsheetPackage(model, source).fromModelDeferred(model)));
  // Parts that are written can be iterated as chunks of bytes, unlike those taken from the opened
  // file, so this keeps what was really written.
  const written = parts.filter(([path, part]) => Symbol.iterator in part && !/rels$|^\[/.test(path));
  expect(written.map(([path]) => path)).toEqual(["xl/workbook.xml"]);
  expect(new TextDecoder().decode(joinBytes([...(written[0]![1] as Iterable<Uint8Array>)]))).toContain("<qix:docId/>");
  expect(model.unsupported_.hasUnsupported).toBe(false);
});

test("the records of a pivot cache are only read on request", async () => {
  const DEFINITION = "xl/pivotCache/definition.xml";
  const file = await workbookFile({
    workbook: '<pivotCaches><pivotCache cacheId="1" r:id="cache"/></pivotCaches>',
    parts: {
      [DEFINITION]: { content: '<pivotCacheDefinition r:id="rId1"/>', type: "pivotCacheDefinition", id: "cache" },
      "xl/records.xml": {
        content: '<pivotCacheRecords><r><x v="1"/><n v="2.5"/><s v="a"/></r></pivotCacheRecords>',
        type: "pivotCacheRecords",
        from: DEFINITION,
      },
    },
  });
  const archive = unwrap(ArchiveReader.open(file));
  const { model, source } = unwrap(await readSpreadsheetPackage(archive));
  const opened = new SpreadsheetPackage(model, source);
  // The snapshot holds the records as a stub, so their size is known without reading them.
  const { size } = source.snapshot["xl/records.xml"] as { size: number };
  // The default limit is 1024 ** 2 = 1,048,576 bytes, far more than these records. A size equal to
  // the limit isn't large yet, but one byte above it is.
  expect([
    opened.hasLargePivotRecords(),
    opened.hasLargePivotRecords(size),
    opened.hasLargePivotRecords(size - 1),
  ]).toEqual([false, false, true]);
  // The package doesn't keep the archive, so the caller looks up the bytes by the stub's index.
  const records = await opened.readPivotRecords(
    model.workbook.pivotCaches!.pivotCache[0]!.definition!,
    async ({ index }) => unwrap(archive.read(archive.entries[index!]!)),
  );
  expect(records?.r[0]?.records).toMatchObject([
    { t_: "x", v: 1 },
    { t_: "n", v: 2.5 },
    { t_: "s", v: "a" },
  ]);
});

// The last case opens without an error: the chart's style part isn't in the model, so its broken
// content goes unnoticed.
test.each([
  [SHEET, "<worksheet>", "damaged-xml"],
  ["xl/workbook.xml", "<other/>", "damaged"],
  ["xl/workbook.xml", `<workbook xmlns="${namespaceByPrefix.get("s")}"><sheets/></workbook>`, "damaged"],
  ["_rels/.rels", "<Relationships/>", "damaged"],
  ["xl/charts/style1.xml", "<never read", undefined],
])("%s with the content %s is refused with the reason %s", async (path, text, reason) => {
  // The replaced part comes after the spread and so overrides the good one, while the rest of the
  // file stays valid.
  const read = await readWorkbook(await fileOf({ ...partTextsOf(await workbookFile(rich)), [path]: text }));
  expect(read.ok ? undefined : read.error.reason).toBe(reason);
});

/** Returns a file with exactly these parts. */
function fileOf(texts: Record<string, string>): Promise<Uint8Array> {
  // Adds nothing of its own, which lets a test leave out or damage a part.
  return archiveOfParts(Object.fromEntries(Object.entries(texts).map(([path, text]) => [path, bytes(text)])));
}
