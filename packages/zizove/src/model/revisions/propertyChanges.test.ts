/*
 * Opens small bodies of XML, saves them again with `openAndSave` and compares the strings exactly,
 * so the order of elements and attributes in the fixtures matters. The helpers build the current
 * properties with the previous ones nested in a change element, and the section cases also drop
 * that change before saving.
 */
import { expect, it } from "vitest";
import { openAndSave } from "../../testing/openAndSave.ts";
import { by, run } from "../../testing/textXml.ts";
import type { DocumentNode } from "../document/DocumentNode.ts";

/**
 * Id 0 comes back unchanged because numbering starts at 0 and each of these bodies has a single
 * revision.
 */
const changed = (name: string, now: string, before: string) =>
  `${now}<w:${name}Change w:id="0" ${by("Ann")}><w:${name}>${before}</w:${name}></w:${name}Change>`;

const tableWith = (tcPr: string) =>
  `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="900"/></w:tblGrid><w:tr><w:tc><w:tcPr>${tcPr}</w:tcPr><w:p/></w:tc></w:tr></w:tbl><w:p/>`;

// Each named property occurs only among the old values, so it survives only if the diff records
// its removal.
it.each([
  ["a paragraph's direction", `<w:p><w:pPr>${changed("pPr", `<w:jc w:val="center"/>`, "<w:bidi/>")}</w:pPr></w:p>`],
  ["a run's effect", `<w:p>${run("a", changed("rPr", "<w:i/>", "<w:emboss/>"))}</w:p>`],
  ["bold of complex scripts", `<w:p>${run("a", changed("rPr", "<w:i/>", "<w:bCs/>"))}</w:p>`],
  ["the start of merged cells", tableWith(changed("tcPr", `<w:vAlign w:val="top"/>`, `<w:vMerge w:val="restart"/>`))],
])("a revision that removes %s is saved unchanged", async (_, body) => {
  expect((await openAndSave(body)).body).toBe(body);
});

const section = (sectPr: string) => `<w:p/><w:sectPr>${sectPr}</w:sectPr>`;
/**
 * The section itself holds the values from before the change, so removing `change` is enough to
 * restore them.
 */
const reject = ({ sections }: DocumentNode) => void sections[0]!.update({ change: undefined });
const border = (sz: number) => `<w:pgBorders><w:top w:val="single" w:sz="${sz}"/></w:pgBorders>`;

it.each([
  ["unequal columns", `<w:cols w:equalWidth="0" w:num="2"><w:col w:w="3000"/><w:col w:w="6000"/></w:cols>`, ""],
  ["a title page and its alignment", `<w:vAlign w:val="center"/><w:titlePg/>`, ""],
  ["page numbers", `<w:pgNumType w:fmt="lowerRoman" w:start="3"/>`, `<w:pgNumType w:fmt="lowerRoman"/>`],
  ["line numbers", `<w:lnNumType w:countBy="5"/>`, ""],
  ["a border", border(4), ""],
  ["the width of a border", border(4), border(8)],
])("a revision of %s in a section is saved and can be rejected, in both directions", async (_, one, other) => {
  for (const [now, before] of [
    [one, other],
    [other, one],
  ] as const) {
    const body = section(changed("sectPr", now, before));
    // Only an empty `before` needs this. The empty pair is then the nested element in `body`, or
    // the outer one after rejecting, so replacing the first match is enough.
    const asWritten = (xml: string) => xml.replace("<w:sectPr></w:sectPr>", "<w:sectPr/>");
    expect((await openAndSave(body)).body).toBe(asWritten(body));
    expect((await openAndSave(body, { change: reject })).body).toBe(asWritten(section(before)));
  }
});

it("all revisions in a file get unique ids, including those in other parts and in unsupported content", async () => {
  const inserted = (content: string) => `<w:ins w:id="0" ${by("Ann")}>${content}</w:ins>`;
  // The header keeps id 0, so the two runs get 1 and 2. The equation's own 1 then collides and
  // becomes 3.
  const equation = `<m:oMath>${inserted("<m:r><m:t>x</m:t></m:r>").replace(`"0"`, `"1"`)}</m:oMath>`;
  const header = `<w:hdr><w:p>${inserted(run("h"))}</w:p></w:hdr>`;
  const paragraph = `<w:p>${inserted(run("a"))}${equation}${inserted(run("b"))}</w:p>`;
  const sectPr = `<w:sectPr><w:headerReference w:type="default" r:id="header"/></w:sectPr>`;
  const { body, part } = await openAndSave(paragraph + sectPr, { parts: { header } });
  const ids = (body + part("header.xml")).match(/<w:ins w:id="\d+"/g)!;
  expect([part("header.xml"), ids.length, new Set(ids).size]).toEqual([header, 4, 4]);
});
