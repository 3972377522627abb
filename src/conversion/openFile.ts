/*
 * Turns a file, bytes that were passed in, or an empty package into content that is encoded for
 * the page. `openFile` gets the bytes with their digest and version from `readSource`, has them
 * unpacked, and leaves the rest to `convert`. New documents skip the reading and go straight to
 * `convert`. One stopwatch is passed through all stages, and its numbers are returned with the
 * conversion. Failures to read or unpack are returned as results.
 */
import { DocumentKind } from "@zorvy/constants";
import type { PackageSnapshot } from "@zorvy/core-contracts";
import {
  type Conversion,
  type FileContents,
  FileOperationError,
  type FileResult,
  FileSystem,
  fileVersion,
  type OpenInput,
} from "@zorvy/desktop";
import {
  type EncodedValue,
  encodeValue,
  type OpenedDocument,
  type OpenedPackage,
  type OpenedSpreadsheet,
} from "@zorvy/desktop-ipc";
import type { NamespaceContext, OOJSON } from "@zorvy/ooxml-transformer";
import { err, ok } from "@zorvy/utils";
import type { Chunk } from "@zorvy/zizove";
import { ensureDocumentId } from "./documentId.ts";
import { readEmptyPackage } from "./emptyPackages/readEmptyPackage.ts";
import { loadTextImport } from "./loadTextImport.ts";
import { loggedRetries } from "./loggedRetries.ts";
import { type ReadPackage, readPackageFile, sha256 } from "./readPackageFile.ts";
import { Stopwatch } from "./Stopwatch.ts";

/** How much of a document's model a page decodes at a time: a few milliseconds' worth. */
const PIECE = 5_000;

/** What is kept of a file for its page: bytes that are ready to be sent, however often the page is loaded. */
export interface OpenedFile extends Pick<ReadPackage, "assets" | "damagedAssets" | "originals"> {
  content: OpenedDocument | OpenedSpreadsheet;
}

/** Opens a file or begins a new document. There is no `file` when it holds another kind of document. */
export async function openFile(input: OpenInput): Promise<FileResult<{ conversion: Conversion; file?: OpenedFile }>> {
  const { kind, path, data } = input;
  const stopwatch = new Stopwatch();
  // A new document has no `contents`, because there is no file yet whose digest or version could
  // be compared later.
  if (!path && !data) return ok(await convert(await readEmptyPackage(kind), undefined, input, stopwatch));

  const source = await stopwatch.time("read", () => readSource(input));
  if (!source.ok) return source;
  const { bytes, contents } = source.payload;
  stopwatch.add("fileSize", bytes.length);
  const read = await readPackageFile(bytes, kind, stopwatch);
  if (!read.ok) return read;
  // The bytes go back with the actual kind, so the receiver can open them as that kind without
  // reading the file again.
  if ("actual" in read.payload) {
    return ok({ conversion: { type: "kind-mismatch", actual: read.payload.actual, data: bytes } });
  }
  return ok(await convert(read.payload, contents, input, stopwatch));
}

async function readSource({
  path,
  data,
  expectedDigest,
}: OpenInput): Promise<FileResult<{ bytes: Uint8Array; contents: FileContents }>> {
  // Comes first: if someone writes the file while it is read, the next save notices.
  const status = await FileSystem.getStat(path, { bigint: true });
  // Bytes that were passed in take the place of the file's, but the status above still comes from
  // `path`.
  const bytes = data ? ok(data) : await FileSystem.readBuffer(path, { retry: loggedRetries("File read", path) });
  if (!bytes.ok) return bytes;
  const digest = sha256(bytes.payload);
  // Without an expected digest, any content is accepted. With one, the bytes must be exactly those
  // that were opened before.
  if (expectedDigest !== undefined && digest !== expectedDigest) {
    const metadata = { reason: "Original archive changed since opening" };
    return err(new FileOperationError("READ_ERROR", { path, operation: "read", metadata }));
  }
  // A failed status doesn't stop the opening. The version is just left undefined.
  const version = status.ok ? fileVersion(status.payload) : undefined;
  return ok({ bytes: bytes.payload, contents: { digest, version } });
}

async function convert(
  { mainPart, snapshot, context, ...kept }: ReadPackage,
  contents: FileContents | undefined,
  input: OpenInput,
  stopwatch: Stopwatch,
): Promise<{ conversion: Conversion; file: OpenedFile }> {
  // Comes before the import and the encoding, because both work from this snapshot and should see
  // the document with its id.
  const documentId = await stopwatch.time("docId", () => ensureDocumentId(snapshot, mainPart, input));
  // A function, because text documents must put off the encoding until their main part has been
  // reduced below.
  const encodeSource = () => stopwatch.time("encodeMs", () => encodePackage(snapshot, context));
  let content: OpenedDocument | OpenedSpreadsheet;
  if (input.kind === DocumentKind.DOC) {
    const importTextDocument = await loadTextImport(input.flags);
    const { chunk, mainPath, hasUnsupportedContent } = await stopwatch.time("convertMs", () =>
      importTextDocument(snapshot),
    );
    const pieces = await stopwatch.time("encodeMs", () => encodeInPieces(chunk));
    // The page gets the document's model as `chunk`, so the main part is sent without `c_` and
    // `v_`. This changes the snapshot itself and therefore has to follow the import, which reads
    // the complete part.
    const { c_, v_, ...root } = snapshot[mainPath] as OOJSON;
    snapshot[mainPath] = root;
    content = { chunk: pieces, source: await encodeSource(), hasUnsupportedContent };
  } else content = { source: await encodeSource() };
  const { dimensions } = stopwatch;
  return { conversion: { type: "opened", documentId, contents, dimensions }, file: { content, ...kept } };
}

function encodePackage(snapshot: PackageSnapshot, context: NamespaceContext): OpenedPackage {
  // Each part is encoded separately and stays paired with its path.
  return { parts: Object.entries(snapshot).map(([path, value]) => [path, encodeValue(value)]), context };
}

function encodeInPieces(chunk: Chunk): EncodedValue<Chunk>[] {
  const pieces: EncodedValue<Chunk>[] = [];
  // The last piece may be shorter: 12,000 items give pieces of 5,000, 5,000 and 2,000. An empty
  // chunk gives no pieces.
  for (let start = 0; start < chunk.length; start += PIECE) pieces.push(encodeValue(chunk.slice(start, start + PIECE)));
  return pieces;
}
