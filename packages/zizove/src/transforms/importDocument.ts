import type { PackageSnapshot } from "@zorvy/core-contracts";
import type { Chunk } from "../chunk/Chunk.ts";
import { writeChunk } from "../chunk/writeChunk.ts";
import { ZizoveModel } from "../common/ZizoveModel.ts";
import { TextDocumentStructure } from "./TextDocumentStructure.ts";

export interface ImportedDocument {
  readonly chunk: Chunk;
  /** The path of the part that contains the document. */
  readonly mainPath: string;
  /** Whether the document has content that users would expect to edit, but can't. */
  readonly hasUnsupportedContent: boolean;
  /** Time in milliseconds for creating the model, and for writing it to the chunk. */
  readonly convertMs: number;
  readonly serializeMs: number;
}

/** Converts a text document to the chunk that is sent to the renderer. */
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
