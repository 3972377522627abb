import { DocumentKind } from "@zorvy/constants";
import { openFile } from "@zorvy/conversion/testing";
import { decodeValue, type OpenedDocument, type OpenedSpreadsheet } from "@zorvy/desktop-ipc";
import { unwrap } from "@zorvy/utils";
import { type Chunk, readChunk, writeChunk, ZizoveModel } from "@zorvy/zizove";

/** A file in the format in which a session's server stores it. */
export interface ConvertedFile {
  /** The files of the snapshot by name, as plain JSON. */
  files: Record<string, unknown>;
  /** Returns the data of a picture or another asset, by its `index` in the document. */
  readAsset(index: number): Uint8Array | undefined;
}

/** The metadata of a snapshot without edits. */
export const EMPTY_METADATA = { criticalFrontier: [], currentFrontier: [], requiredBundleIds: [], consistency: {} };

/** Converts an uploaded file like a server does. */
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

/** Nodes need the same ids in all web pages. */
function withIds(chunk: Chunk): Chunk {
  return new ZizoveModel({ reactive: false }).run(() => writeChunk(readChunk(chunk), { isShared: true }));
}
