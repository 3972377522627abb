import { DocumentStructure, isPackageStub, type PackageSnapshot } from "@zorvy/core-contracts";
import type { Task } from "@zorvy/utils";
import type { DocumentNode } from "../model/document/DocumentNode.ts";
import type { ExportOptions } from "./contexts/ExportContext.ts";
import type { ImportOptions } from "./contexts/ImportContext.ts";
import { updateFromDocumentModelDeferred } from "./exportDocument.ts";
import { toDocumentModelDeferred } from "./importDocument.ts";

/** The package of a text document, with the ways to its model and back. */
export class TextDocumentStructure extends DocumentStructure<DocumentNode, ImportOptions, ExportOptions> {
  constructor() {
    super({ toDocumentModelDeferred, updateFromDocumentModelDeferred });
  }

  /** What was written is kept in the form of the snapshot. Otherwise each save would leave a second tree of each part. */
  override *deserializeDeferred(): Task<PackageSnapshot> {
    const snapshot = yield* super.deserializeDeferred();
    for (const file of this.iterate()) {
      const value = snapshot[file.path];
      if (file.isOOXMLFile() && value && !isPackageStub(value)) file.setSource(value);
    }
    return snapshot;
  }
}
