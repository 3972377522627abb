/*
 * Opens small documents, counts the revisions that the model lists, saves them and compares the
 * XML with the input. The switch module is replaced by one mutable object, so each test sets
 * `trackedChangesEnabled` before opening a file, while `tableRevisionsEnabled` stays false
 * throughout.
 */
import { expect, it, vi } from "vitest";
import { openAndSave } from "../../testing/openAndSave.ts";
import { by, run } from "../../testing/textXml.ts";
import type { DocumentNode } from "../document/DocumentNode.ts";
import { TextNode } from "../inline/TextNode.ts";
import { InsRevisionNode } from "./revisionNodes.ts";

/**
 * Must be hoisted because `vi.mock` is moved above the imports, where an ordinary constant
 * wouldn't be initialized yet.
 */
const switches = vi.hoisted(() => ({ trackedChangesEnabled: true, tableRevisionsEnabled: false }));
vi.mock("./revisionSwitches.ts", () => switches);

const mark = (tag: string, content: string) => `<w:${tag} w:id="0" ${by("Ann")}>${content}</w:${tag}>`;
const changed = (name: string) => mark(`${name}Change`, `<w:${name}/>`);
const inserted = (tag: string) => `<w:${tag} w:id="0" ${by("Ann")}/>`;

const bodies = [
  [
    `<w:p><w:pPr><w:jc w:val="center"/><w:rPr>${inserted("ins")}</w:rPr>${changed("pPr")}</w:pPr>`,
    mark("ins", run("new")),
    mark("del", "<w:r><w:delText>old</w:delText></w:r>"),
    `${run("bold", `<w:b/>${changed("rPr")}`)}</w:p><w:p/>`,
  ],
  [
    `<w:tbl><w:tblPr><w:jc w:val="center"/>${changed("tblPr")}</w:tblPr><w:tblGrid><w:gridCol w:w="900"/></w:tblGrid>`,
    `<w:tr><w:tc><w:tcPr>${inserted("cellIns")}${changed("tcPr")}</w:tcPr><w:p/></w:tc></w:tr></w:tbl><w:p/>`,
  ],
].map((parts) => parts.join(""));

// The counts belong to the two bodies in order. With tracking on, all five marks of the paragraph
// are listed, but only one of the three in the table, and the others must still survive saving.
it.each([
  ["no revisions are", false, [0, 0]],
  ["no parts of tables are", true, [5, 1]],
])("revisions are saved unchanged if %s tracked", async (_, trackedChangesEnabled, counts) => {
  Object.assign(switches, { trackedChangesEnabled });
  const found: number[] = [];
  const change = ({ revisions }: DocumentNode) => void found.push([...revisions.revisions].length);
  // Ids are left out of the comparison, so saving may number the revisions differently.
  const withoutIds = (xml: string) => xml.replace(/w:id="\d+"/g, "");
  for (const body of bodies) expect(withoutIds((await openAndSave(body, { change })).body)).toBe(withoutIds(body));
  expect(found).toEqual(counts);
});

it("new revisions aren't saved if revisions are disabled", async () => {
  Object.assign(switches, { trackedChangesEnabled: false });
  const change = ({ sections }: DocumentNode) => {
    const text = TextNode.new({ value: "a" });
    text.ins = new InsRevisionNode();
    sections[0]!.firstChild!.append(text);
  };
  expect((await openAndSave("<w:p/>", { change })).body).toBe(`<w:p>${run("a")}</w:p>`);
});
