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

/** How much of a document's model a page decodes at a time: a few milliseconds' worth. */
const PIECE = 5_000;

/** Makes the model of a text document, and keeps it as bytes that are ready to be sent. */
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
  return keepTextDocument(documentId, kept, serving({ chunk: pieces, source, hasUnsupportedContent }));
}

/** Apart from the conversion, whose trees the function would hold on to. */
function serving(content: OpenedDocument): OpenedFile["serve"] {
  return async () => content;
}

/** What the worker needs of a document to save it, and the function that serves it to a page. */
export function keepTextDocument(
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
