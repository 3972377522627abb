/*
 * Checks that a save which reuses cached elements gives the same XML as one that writes
 * everything, whatever changed in between. Both structures come from one snapshot and are saved
 * from one shared document, but only the first has an `ElementCache`. That cache lives across both
 * of its saves, so the second save can reuse what the first one kept.
 */
import { OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { runToEnd } from "@zorvy/utils";
import { expect, test } from "vitest";
import { readChunk } from "../../chunk/readChunk.ts";
import { ZizoveModel } from "../../common/ZizoveModel.ts";
import { RevisionCommentAnswerNode } from "../../model/comments/RevisionCommentAnswerNode.ts";
import { RevisionCommentNode } from "../../model/comments/RevisionCommentNode.ts";
import type { DocumentNode } from "../../model/document/DocumentNode.ts";
import type { TableCellNode } from "../../model/tables/TableCellNode.ts";
import type { TableNode } from "../../model/tables/TableNode.ts";
import { documentPackage, importWithoutReactivity, openPackage } from "../../testing/openAndSave.ts";
import { paragraph } from "../../testing/textXml.ts";
import { ElementCache } from "./ElementCache.ts";
import type { ExportOptions } from "./ExportContext.ts";

const row = `<w:tr><w:tc>${paragraph("cell")}</w:tc></w:tr>`;
const tracked = `<w:tblPrChange w:id="1" w:author="A"><w:tblPr/></w:tblPrChange>`;
const grid = `<w:tblGrid><w:gridCol w:w="900"/></w:tblGrid>`;
const table = `<w:tbl><w:tblPr>${tracked}</w:tblPr>${grid}${row}${row}</w:tbl>`;
/**
 * With a data binding, the export compares the text in the control with its data, so elements kept
 * inside it must still provide their text.
 */
const control = `<w:sdt><w:sdtPr><w:dataBinding w:xpath="/a"/></w:sdtPr><w:sdtContent>${table}</w:sdtContent></w:sdt>`;
const body = `${paragraph("one")}${control}${paragraph("two")}`;

interface Parts {
  document: DocumentNode;
  table: TableNode;
}

// Reading `_id` is itself the change in the second case: it assigns an id without counting as a
// change of the node, so only the comparison of ids can reveal it.
test.each<[string, (parts: Parts) => unknown]>([
  ["an unchanged document", () => {}],
  ["a newly assigned id", ({ table }) => table.firstChild!.firstChild!.firstChild!.firstChild!._id],
  ["a deleted table", ({ table }) => table.update({ del: {} })],
  ["changed column widths", ({ table }) => table.update({ grid: [800] })],
  ["a merged cell", ({ table }) => ((table.lastChild!.firstChild as TableCellNode).rowSpan = 0)],
  [
    "a discussion of a formatting revision",
    ({ document, table }) => {
      // The revision comes from `tracked`. Discussing it leaves the table's own nodes unchanged,
      // so timestamps can't show that its rows need writing again.
      const change = table.styles.ownStyles!.change!;
      const discussion = RevisionCommentNode.new({ revisionId: change.id });
      const answer = RevisionCommentAnswerNode.new({ decision: "a" });
      document.comments.addComment(discussion).addComment(answer);
      discussion.addAnswer(answer._id);
    },
  ],
])("a save writes %s, and reuses the paragraph next to it", async (_, change) => {
  const snapshot = await documentPackage(body);
  const chunk = JSON.parse(JSON.stringify(importWithoutReactivity(snapshot)));
  new ZizoveModel().run(() => {
    const document = readChunk(chunk) as DocumentNode;
    const structures = [openPackage(snapshot), openPackage(snapshot)];
    const options: ExportOptions[] = [{ elementCache: new ElementCache() }, {}];
    const save = () =>
      structures.map((structure, index) => {
        const { mainFile } = runToEnd(structure.updateFromDocumentModelDeferred(document, options[index]));
        return mainFile.deserialize()!;
      });
    // Has to run before `change`, because this save fills the cache.
    const [before] = save();
    // The control has no node of its own, so the table directly follows the paragraph "one".
    change({ document, table: document.sections[0]!.firstChild!.nextSibling as TableNode });
    const [reusing, full] = save();
    const write = (root: typeof full) => new OoxmlTransformer().parseOOJSON(root!);
    expect(write(reusing)).toBe(write(full));
    const firstOf = (root: typeof full) => root!.c_![0]!.c_![0]!;
    // Compares identity, not content: equal XML alone would also pass if nothing were reused.
    expect(firstOf(reusing)).toBe(firstOf(before));
  });
});
