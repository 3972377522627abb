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
  /** How many milliseconds it took to make the model, and then to write it into the chunk. */
  readonly convertMs: number;
  readonly serializeMs: number;
}

/** Makes the model of a text document, in the form in which it travels to the page. */
export function importDocument(snapshot: PackageSnapshot): ImportedDocument {
  const model = new ZizoveModel({ reactive: false });
  try {
    return model.run(() => {
      const structure = new TextDocumentStructure();
      structure.init(snapshot);
      structure.downloadExternals((name) => snapshot[name]);
      const unsupportedNodesTracker = { detected: false };
      const start = performance.now();
      const document = structure.toDocumentModel({ unsupportedNodesTracker, releasesParts: true });
      const converted = performance.now();
      const chunk = writeChunk(document);
      return {
        chunk,
        mainPath: structure.mainFile.path,
        hasUnsupportedContent: unsupportedNodesTracker.detected,
        convertMs: converted - start,
        serializeMs: performance.now() - converted,
      };
    });
  } finally {
    model.destroy();
  }
}
