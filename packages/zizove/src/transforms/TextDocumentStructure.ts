import {
  DocumentStructure,
  isPackageStub,
  type PackageFile,
  type PackageSnapshot,
  type PackageValue,
  type PackageWriteOptions,
  type WrittenPackage,
} from "@zorvy/core-contracts";
import type { Task } from "@zorvy/utils";
import type { DocumentNode } from "../model/document/DocumentNode.ts";
import type { ExportOptions } from "./contexts/ExportContext.ts";
import type { ImportOptions } from "./contexts/ImportContext.ts";
import { updateFromDocumentModelDeferred } from "./exportDocument.ts";
import { toDocumentModelBoundedDeferred, toDocumentModelDeferred } from "./toDocumentModel.ts";

/** The package of a text document, with conversions to and from the document model. */
export class TextDocumentStructure extends DocumentStructure<DocumentNode, ImportOptions, ExportOptions> {
  constructor() {
    super({ toDocumentModelDeferred, updateFromDocumentModelDeferred });
  }

  /**
   * Creates the model while keeping few parts in memory at a time. `fetch` returns the content of a part by its
   * external name.
   */
  toDocumentModelBoundedDeferred(
    fetch: (name: string) => Promise<PackageValue | undefined>,
    options?: ImportOptions,
  ): AsyncGenerator<void, DocumentNode, void> {
    const materialize = async (file: PackageFile) => {
      if (!file.externalName) throw new TypeError(`Cannot materialize non-external file: ${file.path}`);
      this.materializeExternal(file, await fetch(file.externalName));
    };
    return toDocumentModelBoundedDeferred(this.mainFile, materialize, options);
  }

  /**
   * Keeps the written content in the same form as the snapshot. Otherwise each save would leave a second tree of every
   * part in memory.
   */
  override *deserializeDeferred(key = "main.json", options?: PackageWriteOptions): Task<WrittenPackage> {
    const written = yield* super.deserializeDeferred(key, options);
    const snapshot = written[key] as PackageSnapshot;
    for (const file of this.iterate()) {
      const value = snapshot[file.path];
      if (file.isOOXMLFile() && value && !isPackageStub(value)) file.setSource(value);
    }
    return written;
  }
}
