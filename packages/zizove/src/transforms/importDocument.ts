import type { PackageSnapshot } from "@zorvy/core-contracts";
import type { Chunk } from "../chunk/Chunk.ts";
import { writeChunk } from "../chunk/writeChunk.ts";
import { ZizoveModel } from "../common/ZizoveModel.ts";
import { TextDocumentStructure } from "./TextDocumentStructure.ts";

export interface ImportedDocument {
  readonly chunk: Chunk;
  /** The part that it was in. */
  readonly mainPath: string;
  /** Whether it has content that users would expect to edit, and can't. */
  readonly hasUnsupportedContent: boolean;
}

/** Makes the model of a text document, in the form in which it travels to the page. */
export function importTextDocument(snapshot: PackageSnapshot): ImportedDocument {
  const model = new ZizoveModel({ reactive: false });
  try {
    return model.run(() => {
      const structure = new TextDocumentStructure();
      structure.init(snapshot);
      const unsupportedNodesTracker = { detected: false };
      const chunk = writeChunk(structure.toDocumentModel({ unsupportedNodesTracker, releasesParts: true }));
      return { chunk, mainPath: structure.mainFile.path, hasUnsupportedContent: unsupportedNodesTracker.detected };
    });
  } finally {
    model.destroy();
  }
}
