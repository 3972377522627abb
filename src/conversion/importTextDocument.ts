import type { PackageSnapshot } from "@zorvy/core-contracts";
import { type Chunk, TextDocumentStructure, writeChunk, ZizoveModel } from "@zorvy/zizove";

/** Makes the model of a text document, in the form in which it travels to the page. */
export function importTextDocument(snapshot: PackageSnapshot): Chunk {
  const model = new ZizoveModel({ reactive: false });
  try {
    return model.run(() => {
      const structure = new TextDocumentStructure();
      structure.init(snapshot);
      return writeChunk(structure.toDocumentModel());
    });
  } finally {
    model.destroy();
  }
}
