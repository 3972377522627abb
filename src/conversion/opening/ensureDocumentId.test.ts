/*
 * Checks that an id added to a snapshot survives the trip through the document model and back.
 */
import { DocumentKind } from "@zorvy/constants";
import { ZizoveModel } from "@zorvy/zizove";
import { documentPackage, openPackage } from "@zorvy/zizove/testing";
import { expect, test } from "vitest";
import { ensureDocumentId } from "./ensureDocumentId.ts";

test("a document without settings keeps the id that it receives when it is opened", async () => {
  const snapshot = await documentPackage("<w:p/>");
  // No id is passed in, so a random one is written into this snapshot, the same object that is
  // opened below.
  const id = await ensureDocumentId(snapshot, { kind: DocumentKind.DOC, path: "word/document.xml" }, {});
  const saved = new ZizoveModel().run(() => {
    const structure = openPackage(snapshot);
    return JSON.stringify(structure.updateFromDocumentModel(structure.toDocumentModel()).deserialize());
  });
  expect(saved).toContain(`{${id}}`);
});
