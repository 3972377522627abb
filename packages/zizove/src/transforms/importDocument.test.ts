/*
 * Checks how packages become models: which parts are required, which defaults apply, what counts
 * as unsupported, and how tables, shared chunks and separately fetched parts are handled. Most
 * tests build a small package from body markup and either inspect the model or compare the saved
 * body with the original string. Because these comparisons are exact, the markup has to be spelled
 * just as a save writes it.
 */
import { packageSnapshot } from "@zorvy/core-contracts";
import { describe, expect, it, test } from "vitest";
import { readChunk } from "../chunk/readChunk.ts";
import { writeChunk } from "../chunk/writeChunk.ts";
import { ZizoveModel } from "../common/ZizoveModel.ts";
import type { DocumentNode } from "../model/document/DocumentNode.ts";
import { ParagraphNode } from "../model/paragraphs/ParagraphNode.ts";
import { documentPackage, openAndSave, openPackage } from "../testing/openAndSave.ts";

const styles = (...children: string[]) => `<w:styles>${children.join("")}</w:styles>`;

test("a file without its styles part is rejected, and a file without its font table is opened", async () => {
  const snapshot = await documentPackage("<w:p/>", { styles: styles(), fontTable: "<w:fonts/>" });
  // The parts are removed one after the other from the same snapshot, so the first expectation
  // shows that the missing font table alone does no harm.
  delete snapshot["word/fontTable.xml"];
  expect(openPackage(snapshot).toDocumentModel().sections).toHaveLength(1);
  delete snapshot["word/styles.xml"];
  expect(() => openPackage(snapshot).toDocumentModel()).toThrow("Not found required file: styles.xml");
});

test("the default formatting of a file applies if it has no default style, and its own default style stays the only one", async () => {
  const defaults = `<w:docDefaults><w:rPrDefault><w:rPr><w:sz w:val="30"/></w:rPr></w:rPrDefault></w:docDefaults>`;
  const bare = openPackage(await documentPackage("<w:p/>", { styles: styles(defaults) })).toDocumentModel();
  // The file gives sizes in half-points, so 30 is read as 15 points.
  expect((bare.sections[0]!.firstChild as ParagraphNode).glyphNode.styles.getCharStyle("sz")).toBe(15);
  const standard = `<w:style w:type="paragraph" w:default="1" w:styleId="S"><w:name w:val="Standard"/></w:style>`;
  const saved = (await openAndSave("<w:p/>", { parts: { styles: styles(defaults, standard) } })).part("styles.xml")!;
  expect(saved).toContain(defaults);
  // Finds the opening tag of each paragraph style with a default attribute. Comparing with an
  // array of one element also fails if a second default style was added on saving.
  expect(saved.match(/<w:style w:type="paragraph"[^>]* w:default[^>]*>/g)).toEqual([expect.stringContaining(`"S"`)]);
});

// Each row holds the body, whether a lenient import sets the tracker, and the message with which a
// strict import fails. The two are independent: columns and frames are rejected by a strict import
// although the tracker stays false, and for the ADVANCE field only the tracker is checked.
describe("content that the program can't edit", () => {
  it.each([
    ["<w:p><m:oMath/></w:p>", true, "Unsupported node: oMath"],
    ["<w:p><w:r><w:pgNum/></w:r></w:p>", false, "Unsupported run child: pgNum"],
    [`<w:p><w:fldSimple w:instr="ADVANCE"/></w:p>`, true, undefined],
    [`<w:p><w:pPr><w:framePr w:w="9"/></w:pPr></w:p>`, false, "framePr is not supported"],
    [`<w:p/><w:sectPr><w:cols w:num="2"/></w:sectPr>`, false, "multiply columns is not supported"],
  ])("is detected, or rejected by a strict import: %s", async (body, detected, refusal) => {
    const snapshot = await documentPackage(body);
    // The import reports through this object by changing it, so each case needs a new one.
    const unsupportedNodesTracker = { detected: false };
    openPackage(snapshot).toDocumentModel({ unsupportedNodesTracker });
    expect(unsupportedNodesTracker).toEqual({ detected });
    if (refusal) expect(() => openPackage(snapshot).toDocumentModel({ forceThrowError: true })).toThrow(refusal);
  });
});

test.each(["", '<w:bookmarkEnd w:id="1"/>'])(
  "text that ends with a table%s is saved with a final paragraph only after an edit",
  async (mark) => {
    // Without a mark this is an empty string too. With one, the bookmark starts in the first
    // paragraph and ends after the table, as a sibling of blocks.
    const start = mark && '<w:bookmarkStart w:id="1" w:name="b"/>';
    const table = "<w:tbl><w:tblPr/><w:tblGrid/><w:tr><w:tc><w:p/></w:tc></w:tr></w:tbl>";
    // An empty paragraph is saved as a self-closing tag, so the expected text must have that form
    // as well.
    const body = `<w:p>${start}</w:p>${table}${mark}`.replace("<w:p></w:p>", "<w:p/>");
    expect((await openAndSave(body)).body).toBe(body);
    const { body: changed } = await openAndSave(body, {
      change: ({ sections }) => void new ParagraphNode().appendToTarget(sections[0]!.firstChild!.nextSibling!),
    });
    // The new paragraph lands directly after the table, before a bookmark end that follows it, and
    // the final paragraph comes at the very end. Without a mark, the table is thus followed by two
    // empty paragraphs.
    expect(changed).toBe(body.replace(table, `${table}<w:p/>`).concat("<w:p/>"));
  },
);

test("merged cells that were omitted during the import are added to the chunk", async () => {
  const cell = (properties = "") => `<w:tc>${properties && `<w:tcPr>${properties}</w:tcPr>`}<w:p/></w:tc>`;
  const wide = cell(`<w:gridSpan w:val="2"/>`);
  // The grid has three columns. In the first two rows a wide cell covers columns 1 and 2, and a
  // vertical merge joins column 3; in the last row the wide cell covers columns 2 and 3.
  const rows = [wide + cell(`<w:vMerge w:val="restart"/>`), wide + cell(`<w:vMerge w:val="continue"/>`), cell() + wide];
  const body = `<w:tbl><w:tblPr/><w:tblGrid/>${rows.map((row) => `<w:tr>${row}</w:tr>`).join("")}</w:tbl><w:p/>`;
  const options = { compactGridSpans: true };
  const table = openPackage(await documentPackage(body)).toDocumentModel(options).sections[0]!.firstChild!;
  // The first row has just its two cells from the file, with no extra one for the second column
  // that the wide cell covers.
  expect([...table.firstChild!.stableChildren]).toHaveLength(2);
  expect((await openAndSave(body, { options })).body).toBe(body);
});

test("reading a shared document twice gives every node the same id", async () => {
  const cells = `<w:tc><w:tcPr><w:gridSpan w:val="3"/></w:tcPr><w:p><w:r><w:t>a</w:t></w:r></w:p></w:tc>`;
  const section = `<w:sectPr><w:headerReference w:type="default" r:id="header"/></w:sectPr>`;
  const body = `<w:tbl><w:tblPr/><w:tblGrid/><w:tr>${cells}</w:tr></w:tbl><w:p/>${section}`;
  const snapshot = await documentPackage(body, { header: "<w:hdr><w:p><w:r><w:t>h</w:t></w:r></w:p></w:hdr>" });
  const document = openPackage(snapshot).toDocumentModel({ compactGridSpans: true });
  const chunk = JSON.stringify(writeChunk(document, { isShared: true }));
  // Each call parses the chunk again and reads it in a new model, so equal ids can't come from
  // shared objects or a shared model.
  const read = () => new ZizoveModel().run(() => JSON.stringify(readChunk(JSON.parse(chunk)).snap({ drawsIds: true })));
  const first = read();
  // Makes sure that the snapshot really contains ids, since two snapshots without them would be
  // equal as well.
  expect(first.match(/"_id"/g)!.length).toBeGreaterThan(14);
  expect(read()).toBe(first);
});

describe("an import that fetches the parts", () => {
  async function read(lost?: string) {
    const parts = {
      styles: styles(`<w:style w:styleId="A"/>`),
      comments: "<w:comments/>",
      webSettings: "<w:webSettings/>",
    };
    const stored = await documentPackage("<w:p/>", parts);
    // Replaces the parts directly in the word folder with external references that have no
    // content. The pattern allows no further slash, so parts in subfolders keep their content.
    const structure = openPackage(
      packageSnapshot(
        Object.entries(stored).map(([name, value]) => [
          name,
          /^word\/\w+\.xml$/.test(name) ? { t_: "external", name, size: 1 } : value,
        ]),
      ),
    );
    // The external parts whose content is in memory at the moment of the call.
    const held = () => [...structure.iterate()].filter((file) => file.isExternal() && file.hasDefinedContent);
    const fetched: [name: string, othersHeld: number][] = [];
    const task = structure.toDocumentModelBoundedDeferred(async (name) => {
      // Counts before the new content is returned, so 0 means that the parts fetched earlier have
      // been released.
      fetched.push([name, held().length]);
      return name === lost ? undefined : stored[name];
    });
    // Steps through the generator by hand because a for-await loop would discard its return value,
    // which is the document.
    let step = await task.next();
    while (!step.done) step = await task.next();
    return { document: step.value as DocumentNode, fetched, held: held() };
  }

  it("only fetches the parts that it needs, and releases them", async () => {
    const { document, fetched, held } = await read();
    expect(document.styles.getById("A")).toBeDefined();
    // The web settings are in the package too, but are never requested. The zeros show that no two
    // parts are held at once.
    expect(fetched).toEqual(["document", "styles", "comments"].map((name) => [`word/${name}.xml`, 0]));
    expect(held).toEqual([]);
  });

  it("fails if a part is missing", async () => {
    await expect(read("word/styles.xml")).rejects.toThrow("External source did not materialize word/styles.xml");
  });
});
