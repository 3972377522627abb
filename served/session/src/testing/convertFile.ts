import { DocumentKind } from "@zorvy/constants";
import { openFile } from "@zorvy/conversion/testing";
import { decodeValue, type OpenedDocument, type OpenedSpreadsheet } from "@zorvy/desktop-ipc";
import { unwrap } from "@zorvy/utils";
import { type Chunk, readChunk, writeChunk, ZizoveModel } from "@zorvy/zizove";

/** A real file as a session's server keeps it. */
export interface ConvertedFile {
  /** The files of the snapshot by their names. They are plain JSON. */
  files: Record<string, unknown>;
  /** The bytes of a picture or another asset, by the `index` that the document has for it. */
  readAsset(index: number): Uint8Array | undefined;
}

/** The metadata of a snapshot that rests on no edits. */
export const EMPTY_METADATA = { criticalFrontier: [], currentFrontier: [], requiredBundleIds: [], consistency: {} };

/** Does what a server does with an uploaded file. */
export async function convertFile(kind: DocumentKind, data: Uint8Array): Promise<ConvertedFile> {
  const { conversion, file } = unwrap(await openFile({ kind, path: "", data }));
  if (conversion.type !== "opened" || !file) throw new Error("The file holds another kind of document");
  const served = await file.serve();
  const content =
    kind === DocumentKind.DOC
      ? withIds((served as OpenedDocument).chunk.flatMap((piece) => decodeValue(piece)) as Chunk)
      : (served as OpenedSpreadsheet).map(({ bytes, ...piece }) => ({
          ...piece,
          bytes: Buffer.from(bytes).toString("base64"),
        }));
  return {
    files: {
      "chunks.json": ["chunk0.json"],
      "chunk0.json": content,
      "metadata.json": { ...EMPTY_METADATA, hasUnsupportedNodes: (served as OpenedDocument).hasUnsupportedContent },
    },
    readAsset: (index) => file.readAsset(index)?.bytes,
  };
}

/** Every page has to name the same node alike. */
function withIds(chunk: Chunk): Chunk {
  return new ZizoveModel({ reactive: false }).run(() => writeChunk(readChunk(chunk), { isShared: true }));
}
