import type { PackageSnapshot } from "@zorvy/core-contracts";
import {
  type EncodedValue,
  encodeValue,
  type OpenedDocument,
  type OpenedPackage,
  type OpenInput,
} from "@zorvy/desktop-ipc";
import type { NamespaceContext, OOJSON } from "@zorvy/ooxml-transformer";
import type { Chunk } from "@zorvy/zizove";
import { ensureDocumentId } from "./ensureDocumentId.ts";
import { loadTextImport } from "./loadTextImport.ts";
import type { OpenedFile } from "./OpenedFile.ts";
import type { ReadPackage } from "./readPackageFile.ts";
import type { Stopwatch } from "./Stopwatch.ts";

/** The number of items that a renderer decodes at a time, which takes a few milliseconds. */
const PIECE = 5_000;

/** Converts a text document to its model, and keeps the model as encoded bytes that can be sent at once. */
export async function openTextDocument(
  { mainPart, snapshot, context, ...kept }: ReadPackage,
  input: OpenInput,
  stopwatch: Stopwatch,
): Promise<OpenedFile> {
  const documentId = await stopwatch.time("docId", () => ensureDocumentId(snapshot, mainPart, input));
  const importDocument = await loadTextImport(input.flags);
  const { chunk, mainPath, hasUnsupportedContent, convertMs, serializeMs } = importDocument(snapshot);
  stopwatch.add("convertMs", convertMs);
  stopwatch.add("serializeMs", serializeMs);
  const pieces = await stopwatch.time("encodeMs", () => encodeInPieces(chunk));
  const { c_, v_, ...root } = snapshot[mainPath] as OOJSON;
  snapshot[mainPath] = root;
  const source = await stopwatch.time("encodeMs", () => encodePackage(snapshot, context));
  return toOpenedFile(documentId, kept, serving({ chunk: pieces, source, hasUnsupportedContent }));
}

/** A separate function, because a function inside the conversion would keep its trees in memory. */
function serving(content: OpenedDocument): OpenedFile["serve"] {
  return async () => content;
}

/**
 * Returns the data that the worker needs to save a document, and the function that sends the document to a renderer.
 */
export function toOpenedFile(
  documentId: string,
  { assets, damagedAssets, originals }: Pick<ReadPackage, "assets" | "damagedAssets" | "originals">,
  serve: OpenedFile["serve"],
): OpenedFile {
  return {
    documentId,
    method: "openDocument",
    originals,
    serve,
    readAsset(index) {
      const bytes = assets[index];
      return bytes && { bytes, isDamaged: !!damagedAssets?.has(bytes) };
    },
    copyAsset: (index) => assets[index],
  };
}

function encodePackage(snapshot: PackageSnapshot, context: NamespaceContext): OpenedPackage {
  return { parts: Object.entries(snapshot).map(([path, value]) => [path, encodeValue(value)]), context };
}

function encodeInPieces(chunk: Chunk): EncodedValue<Chunk>[] {
  const pieces: EncodedValue<Chunk>[] = [];
  for (let start = 0; start < chunk.length; start += PIECE) pieces.push(encodeValue(chunk.slice(start, start + PIECE)));
  return pieces;
}
