import type { PackageSnapshot } from "@zorvy/core-contracts";
import type { Chunk } from "../chunk/Chunk.ts";
import { writeChunk } from "../chunk/writeChunk.ts";
import { ZizoveModel } from "../common/ZizoveModel.ts";
import { TextDocumentStructure } from "./TextDocumentStructure.ts";

/** Makes the model of a text document, in the form in which it travels to the page, and names the part that it was in. */
export function importTextDocument(snapshot: PackageSnapshot): { chunk: Chunk; mainPath: string } {
  const model = new ZizoveModel({ reactive: false });
  try {
    return model.run(() => {
      const structure = new TextDocumentStructure();
      structure.init(snapshot);
      return { chunk: writeChunk(structure.toDocumentModel()), mainPath: structure.mainFile.path };
    });
  } finally {
    model.destroy();
  }
}
