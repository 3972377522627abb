import { DocumentStructure } from "@zorvy/core-contracts";
import type { DocumentNode } from "../model/DocumentNode/DocumentNode.ts";
import type { ExportOptions } from "./contexts/ExportContext.ts";
import type { ImportOptions } from "./contexts/ImportContext.ts";
import { updateFromDocumentModelDeferred } from "./exportDocument.ts";
import { toDocumentModelDeferred } from "./importDocument.ts";

/** The package of a text document, with the ways to its model and back. */
export class TextDocumentStructure extends DocumentStructure<DocumentNode, ImportOptions, ExportOptions> {
  constructor() {
    super({ toDocumentModelDeferred, updateFromDocumentModelDeferred });
  }
}
