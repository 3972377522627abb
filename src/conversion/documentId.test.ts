/*
 * Builds the smallest package needed here, has `ensureDocumentId` choose an id for it, then loads
 * and saves it through the model and looks for that id in the result. The package has no settings
 * part, so there is no stored id to find.
 */
import { DocumentKind } from "@zorvy/constants";
import { packageSnapshot } from "@zorvy/core-contracts";
import { TextDocumentStructure, ZizoveModel } from "@zorvy/zizove";
import { expect, test } from "vitest";
import { ensureDocumentId } from "./documentId.ts";
import { readParts } from "./emptyPackages/readParts.ts";

test("a document without settings keeps the id that it is given when it is saved", async () => {
  const office = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument";
  const type = "application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml";
  const path = "word/document.xml";
  const snapshot = packageSnapshot(
    Object.entries(
      await readParts({
        "[Content_Types].xml": `<ct:Types><ct:Override PartName="/${path}" ContentType="${type}"/></ct:Types>`,
        "_rels/.rels": `<rel:Relationships><rel:Relationship Id="r" Type="${office}" Target="${path}"/></rel:Relationships>`,
        [path]: "<w:document><w:body><w:p/></w:body></w:document>",
      }),
    ),
  );
  // Has to run before `structure.init`. The id is not handed to the structure below, which gets
  // nothing but the same snapshot.
  const id = await ensureDocumentId(snapshot, { kind: DocumentKind.DOC, path }, {});
  const saved = new ZizoveModel().run(() => {
    const structure = new TextDocumentStructure();
    structure.init(snapshot);
    return JSON.stringify(structure.updateFromDocumentModel(structure.toDocumentModel()).deserialize());
  });
  // The returned id has no braces, but the saved one does.
  expect(saved).toContain(`{${id}}`);
});
