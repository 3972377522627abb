/*
 * Checks that XML elements survive the way into nodes and back, and that the helpers for copying,
 * comparing and escaping keep their rules. XML is parsed to an element, serialized with the entry
 * of its type and turned into a node by `toModel`; `toRaw` goes the opposite way, so most tests
 * compare one end of this path with the other. New nodes come from `createFromObject` instead,
 * which fills in the defaults of `nodeTable`. The last tests pass invalid nodes or data and
 * compare the exact error text.
 */
import { namespaceByPrefix, type OOJSON, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { dataSerialize, entryOf } from "@zorvy/xsd-types";
import { describe, expect, test, vi } from "vitest";
import type { NodeTypeName, PartNode } from "../model/PartNode.ts";
import { createFromObject } from "./createFromObject.ts";
import { fromModel } from "./fromModel.ts";
import { cloneFrom, isEmpty, toBEFormat } from "./nodeFunctions.ts";
import { pruneTransientKeys, stringifyTypedProperty, toPlainBEFormat, toPlainDeepCopy } from "./plainCopies.ts";
import { toRaw } from "./rawNodes.ts";
import { toModel } from "./toModel.ts";
import { escapeText, unescapeText } from "./xstring.ts";

/**
 * The prefix `s` is missing here because `parse` declares its namespace as the default one, so
 * spreadsheet elements are written without a prefix.
 */
const prefixes = ["a", "c", "xdr", "mc", "qix", "v", "o", "x", "p"];
const declarations = prefixes.map((prefix) => ` xmlns:${prefix}="${namespaceByPrefix.get(prefix)}"`).join("");

/**
 * Inserts the namespace declarations right after the name of the root, so that the XML in the
 * tests can omit them. The string has to start with the root's tag: after a blank or an XML
 * declaration, the pattern wouldn't match and nothing would be declared.
 */
function parse(xml: string): Promise<OOJSON> {
  const declared = ` xmlns="${namespaceByPrefix.get("s")}" xmlns:f="urn:foreign"${declarations}`;
  return new OoxmlTransformer().parseXML(xml.replace(/^<[\w:]+/, (start) => start + declared));
}

/**
 * `type` has to be the type of the root element, because it selects the entry for serializing as
 * well as the plan for the node.
 */
async function read<Name extends NodeTypeName>(type: Name, xml: string): Promise<PartNode<Name>> {
  return toModel(type, dataSerialize(await parse(xml), entryOf(type)));
}

/**
 * There is no white space between the elements. A later test relies on these numbers: the `colOff`
 * of 9525 is read as 1, while the row stays 2.
 */
const marker = "<xdr:col>1</xdr:col><xdr:colOff>9525</xdr:colOff><xdr:row>2</xdr:row><xdr:rowOff>0</xdr:rowOff>";
const anchor = `<xdr:oneCellAnchor><xdr:from>${marker}</xdr:from><xdr:clientData/></xdr:oneCellAnchor>`;

describe("an element that was read is written unchanged, also after JSON:", () => {
  // Each case has a name, the type of the root and the XML. The foreign prefix `f` stands for
  // content that no type describes but that still has to be written back.
  test.each<[string, NodeTypeName, string]>([
    ["a sheet without the children that its node always has", "s:CT_Worksheet", "<worksheet><sheetData/></worksheet>"],
    ["a pane without a state", "s:CT_Pane", '<pane xSplit="1200"/>'],
    [
      "a font with its properties in another order",
      "s:CT_Font",
      '<font><name val="Arial"/><f:glow/><sz val="9"/><b val="0"/></font>',
    ],
    ["an invalid value, and a repeated one", "s:CT_Font", '<font><sz val="big"/><i val="0"/><i val="1"/></font>'],
    [
      "attributes with the names of fields",
      "s:CT_Hyperlinks",
      '<hyperlinks hyperlink="1" v_x="2" f:a="b"><hyperlink ref="A1"/></hyperlinks>',
    ],
    ["an empty collection", "s:CT_Stylesheet", '<styleSheet><dxfs count="0"/></styleSheet>'],
    ["escapes", "s:CT_TableColumn", '<tableColumn id="1" name="a_x000a_b_x005F_x0041_"/>'],
    [
      "ids that look like escape sequences",
      "v:CT_Shape",
      '<v:shape id="_x0000_s1025"><x:ClientData ObjectType="Note"><x:Row>3</x:Row></x:ClientData><v:fill/></v:shape>',
    ],
    [
      "text in a drawing that looks like escape sequences",
      "xdr:CT_PictureNonVisual",
      '<xdr:nvPicPr><xdr:cNvPr id="1" name="_x0041_" descr="a&#10;b"/><xdr:cNvPicPr/></xdr:nvPicPr>',
    ],
    [
      "line breaks between runs",
      "a:CT_TextParagraph",
      "<a:p><a:r><a:t>a</a:t></a:r><a:br/><a:r><a:t>b</a:t></a:r></a:p>",
    ],
    [
      "colour transformations around alpha",
      "a:CT_SchemeColor",
      '<a:schemeClr val="tx1"><a:inv/><a:alpha val="50000"/><a:lumMod val="75000"/></a:schemeClr>',
    ],
    [
      "plots of one kind around another kind",
      "c:CT_PlotArea",
      "<c:plotArea><c:barChart><c:ser/></c:barChart><c:pieChart/><c:barChart><c:ser/><c:ser/></c:barChart></c:plotArea>",
    ],
    [
      "an unknown extension",
      "s:CT_ExtensionList",
      '<extLst><ext uri="u"><f:thing f:a="1">text</f:thing></ext></extLst>',
    ],
    [
      "alternate content between anchors",
      "xdr:CT_Drawing",
      `<xdr:wsDr>${anchor}<mc:AlternateContent><mc:Choice Requires="f"><f:x/></mc:Choice></mc:AlternateContent><mc:AlternateContent><mc:Choice Requires="f"><f:y/></mc:Choice><mc:Fallback>${anchor}</mc:Fallback></mc:AlternateContent></xdr:wsDr>`,
    ],
    [
      "a table in a drawing",
      "a:CT_Table",
      '<a:tbl><a:tblGrid><a:gridCol w="9525"/></a:tblGrid><a:tr h="0"><a:tc gridSpan="2"/></a:tr></a:tbl>',
    ],
    [
      "the text styles of a presentation",
      "p:CT_SlideMasterTextStyles",
      '<p:txStyles><p:titleStyle><a:lvl1pPr algn="ctr"/></p:titleStyle></p:txStyles>',
    ],
  ])("%s", async (_, type, xml) => {
    // The XML is parsed separately for the expected element, so a conversion that changed its
    // input couldn't change the expectation too.
    const [element, node] = [await parse(xml), await read(type, xml)];
    // A worksheet skips the JSON step because its sheet data is more than a plain record:
    // `toBEFormat` calls its `toJSON`, a method that wouldn't exist after parsing.
    const copy = type === "s:CT_Worksheet" ? node : JSON.parse(JSON.stringify(node));
    expect(toRaw(type, copy, element.t_)).toEqual(element);
  });
});

test("fields have their names and plain values", async () => {
  // `b` and `u` have no `val`, so they get the defaults from `nodeTable`, `true` and "single".
  // `sz` becomes a number, and `color` is a single record rather than an array.
  expect(await read("s:CT_Font", '<font><b/><u/><sz val="11"/><color theme="1"/></font>')).toEqual({
    b: true,
    u: "single",
    sz: 11,
    color: { theme: 1 },
  });
  const { anchors } = await read("xdr:CT_Drawing", `<xdr:wsDr>${anchor}</xdr:wsDr>`);
  expect(anchors).toMatchObject([{ t_: "xdr_oneCellAnchor", from: { colOff: { v_: 1 }, row: { v_: 2 } } }]);
  const cols = (min: number) => `<cols><col min="${min}" max="${min}"/></cols>`;
  // `cols` is a joined child: the two elements become one node, whose items are ordered by `min`,
  // so 5 and 2 in the file give [2, 5].
  const sheet = await read("s:CT_Worksheet", `<worksheet>${cols(5)}${cols(2)}</worksheet>`);
  expect(sheet.cols.col.map(({ min }) => min)).toEqual([2, 5]);
  // The file has no legacy drawing, but code can still reach `shapes` without checks, as
  // `legacyDrawing` and `vml` are fields that every such node has.
  expect(sheet.legacyDrawing.vml.shapes).toEqual([]);
  // An item with nothing but a `t` is read as a string. Spreading turns the list into a plain
  // array for the comparison.
  expect([...(await read("s:CT_Sst", "<sst><si><t>a_x000D_</t></si></sst>")).si]).toEqual(["a\r"]);
});

test("writing updates the count, omits a collection without items, and declares this program's own namespace", async () => {
  // The count of 9 is wrong on purpose. The written one has to come from the array, which has one
  // item.
  const sheet = await read(
    "s:CT_Worksheet",
    '<worksheet><mergeCells count="9"><mergeCell ref="A1:B1"/></mergeCells></worksheet>',
  );
  const merges = (node: typeof sheet) =>
    toRaw("s:CT_Worksheet", node, "s:worksheet").c_!.find(({ t_ }) => t_ === "s:mergeCells");
  expect(merges(sheet)).toMatchObject({ count: "1" });
  // Nodes are immutable, so the sheet is copied with an empty array. The whole element has to
  // disappear, not just its items.
  expect(merges({ ...sheet, mergeCells: { ...sheet.mergeCells, mergeCell: [] } })).toBeUndefined();
  // `clipText` needs the `qix` namespace, which has to be marked as ignorable for other programs.
  // `indent` belongs to the standard, so nothing is declared for it.
  expect(toRaw("s:CT_CellAlignment", { clipText: true }, "s:alignment")).toMatchObject({ "mc:Ignorable": "qix" });
  expect(toRaw("s:CT_CellAlignment", { indent: 1 }, "s:alignment")).not.toHaveProperty("mc:Ignorable");
  // The trailing blank matters: without `xml:space`, a program that reads the file could drop it.
  const run = createFromObject("s:CT_RElt", { t: { v_: "a " } });
  expect(toRaw("s:CT_RElt", run, "s:r").c_).toEqual([{ t_: "s:t", "xml:space": "preserve", v_: "a " }]);
});

test.each([
  ["c:CT_DoughnutChart", "doughnutChart", "holeSize", "50"],
  ["c:CT_ScatterChart", "scatterChart", "scatterStyle", "marker"],
] as const)("%s always contains its drawing style", async (type, name, field, val) => {
  // The element is empty, so its only child comes from the default. `firstSliceAng` has a default
  // too, but isn't listed under `always`, and therefore must not appear for the doughnut chart.
  const node = await read(type, `<c:${name}/>`);
  expect(toRaw(type, node, `c:${name}`).c_).toEqual([{ t_: `c:${field}`, val }]);
});

test("a node that is read gets the attributes that other programs require", async () => {
  expect(await read("s:CT_DataField", "<dataField/>")).toEqual({ fld: 0 });
  // An assumed value only fills a gap: the picture without `bwMode` gets "auto", and the one with
  // "gray" keeps it.
  const pictures = ["", ' bwMode="gray"'].map((mode) =>
    read("xdr:CT_Picture", `<xdr:pic><xdr:spPr${mode}/></xdr:pic>`),
  );
  expect((await Promise.all(pictures)).map(({ spPr }) => spPr)).toEqual([{ bwMode: "auto" }, { bwMode: "gray" }]);
  const filter = await read("s:CT_PivotFilter", '<filter fld="2"/>');
  expect(toRaw("s:CT_PivotFilter", filter, "s:filter")).toMatchObject({
    fld: "2",
    type: "today",
    c_: [{ t_: "s:autoFilter" }],
  });
});

test("a new node gets its defaults and arrays, and no unknown fields", () => {
  // `JSON.parse` creates an own field named `__proto__`, whereas an object literal would set the
  // prototype. Neither this field nor the unknown `colour` may reach the node.
  const cell = createFromObject("a:CT_TableCell", JSON.parse('{"__proto__": {"x": 1}, "colour": "red"}'));
  expect(Object.keys(cell)).toEqual(["txBody"]);
  // Defaults are applied at each level: the cell supplies the paragraph with one run, the text
  // body adds `bodyPr` with its insets, and the run gets an empty `t`.
  expect(cell.txBody).toMatchObject({ bodyPr: { lIns: 0 }, p: [{ runs: [{ t_: "a_r", t: { v_: "" } }] }] });
  // Items of a mixed array name their kind in `t_`, so an item without it can't be created.
  expect(() => createFromObject("xdr:CT_Drawing", { anchors: [{}] })).toThrow("No such node");
});

test("nodes can be copied, compared with empty ones and converted for the server", () => {
  const filter = createFromObject("s:CT_AutoFilter", {
    _id: "1",
    ref: "A1:B9",
    filterColumn: [{ _id: "2", colId: 0 }],
  });
  // The ids have to vanish at both levels, and the override replaces the copied `ref`.
  expect(JSON.stringify(cloneFrom(filter, { ref: "C1" }))).not.toMatch(/_id|A1/);
  // The first filter has a `ref` and a column. The second has only empty fields, including a
  // `sortState` that is checked recursively.
  expect([filter, createFromObject("s:CT_AutoFilter")].map((node) => isEmpty("s:CT_AutoFilter", node))).toEqual([
    false,
    true,
  ]);
  const styles = toBEFormat(
    "s:CT_Stylesheet",
    createFromObject("s:CT_Stylesheet", { part_: "p", fonts: { font: [{ b: true }] } }),
    "styleSheet",
  );
  // Empty `borders` are still sent with a count of 0, while empty `cellStyles` are among the
  // collections that are left out.
  expect(styles).toMatchObject({
    fonts: { t_: "fonts", count: 1, font: [{ t_: "font", b: true }] },
    borders: { count: 0 },
  });
  expect(Object.keys(styles)).not.toContain("cellStyles");
  expect(Object.keys(styles)).not.toContain("part_");
});

// The third text is the subtle one: if "\r" is escaped as "_x000D_", its first underscore
// completes "_x0041_", which would then be read back as "A".
test.each(["a\r\n\u0001", "_x0041_", "_x0041\r", "_x005F_x0041_", "\ud83d", "😀 _x"])(
  "the text %j is restored from its escaped form",
  (text) => {
    expect(escapeText(text)).not.toMatch(/[\0-\x08\r]/);
    expect(unescapeText(escapeText(text))).toBe(text);
  },
);

test("nodes can be converted to plain data", () => {
  const member = {};
  const source = { map: new Map([["a", [1]]]), set: new Set([member]), again: [1], self: undefined as unknown };
  source.self = source;
  // Replaces the separate array with the very one in the map, so that the copy has to preserve
  // sharing as well as the cycle through `self`.
  source.again = source.map.get("a")!;
  const copy = toPlainDeepCopy(source);
  expect(copy).toEqual(source);
  expect([copy === source, copy.self === copy, copy.again === copy.map.get("a"), copy.again === source.again]).toEqual([
    false,
    true,
    true,
    false,
  ]);
  expect(copy.set.has(member)).toBe(true);

  // `v` is 0 and has to stay, as only null and undefined count as empty. `t_` survives its
  // underscore because it is in the default set of kept keys.
  const node = { t_: "c", r: "A1", parent_: {}, __cache: 1, s: undefined, v: 0 };
  expect(Object.keys(pruneTransientKeys(node))).toEqual(["t_", "r", "v"]);
  expect(toPlainBEFormat({ r: "A1", parent_: {} }, "c")).toEqual({ t_: "c", r: "A1" });
  expect(toPlainBEFormat({ cellStyle: [] }, "cellStyles", "s:CT_CellStyles")).toMatchObject({
    t_: "cellStyles",
    count: 0,
  });
  expect(stringifyTypedProperty("x:CT_ClientData", "row", { v_: 3 })).toEqual({ v_: "3" });
});

/**
 * Returns undefined if nothing is thrown, so the comparison with a message then fails. The string
 * includes the error's name, hence the "VError: " in the expectations.
 */
function complaintOf(work: () => unknown): string | undefined {
  try {
    work();
  } catch (error) {
    return String(error);
  }
}

test.each<[NodeTypeName, object, string]>([
  ["s:CT_SharedItems", { items: [{ t_: "x" }] }, "fromModel: Unknown shared items child type: x"],
  ["s:CT_GroupItems", { items: [{ t_: "x" }] }, "fromModel: Unknown group items child type: x"],
  ["s:CT_Record", { records: [{ t_: "other" }] }, "fromModel: Unknown record type: other"],
  ["a:CT_SRgbColor", { colorTransforms: [{ t_: "x" }] }, 'Unsupported color modifier "x"'],
])("%s refuses invalid values", (type, node, message) => {
  // The mock keeps the expected complaints out of the test output and counts them: only the colour
  // type logs its error before throwing.
  const complain = vi.spyOn(console, "error").mockImplementation(() => {});
  expect(complaintOf(() => fromModel(type, node as never, "x:list"))).toBe(`VError: ${message}`);
  expect(complain).toHaveBeenCalledTimes(type.startsWith("a:") ? 1 : 0);
  complain.mockRestore();
});

test("a colour transformation must have the value that its name requires", () => {
  // This is serialized data written by hand, as `dataSerialize` would otherwise choose the type.
  // The tag `lumOff` is a known name, but it is paired with the type of an angle.
  const change = { __type: "a:CT_Angle", __tag: "lumOff", __prefix: "a", val: 1 };
  const color = { __type: "a:CT_SRgbColor", __tag: "srgbClr", __prefix: "a", children: [change] };
  expect(complaintOf(() => toModel("a:CT_SRgbColor", color))).toBe(
    'VError: Unsupported color modifier "a:CT_Angle" with tag "lumOff"',
  );
});
