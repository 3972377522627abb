/*
 * Turns a request into a conversion result, with the opened file if its kind is the expected one.
 * Without a path or data it creates an empty document; otherwise it reads and digests the bytes,
 * recognizes the package and compares the kinds before it converts anything. Workbooks go to
 * `WorkbookFile`, while text documents are unpacked and converted here, or only when they are
 * served. Expected failures are passed on as results, and one stopwatch collects the timings along
 * the way.
 */
import { DocumentKind } from "@zorvy/constants";
import { isXmlPart } from "@zorvy/core-contracts";
import type { ConversionResult, FileContents, OpenInput } from "@zorvy/desktop-ipc";
import { FileOperationError, type FileResult, FileSystem, fileVersion } from "@zorvy/files";
import { logger } from "@zorvy/signals";
import { err, ok, unwrap } from "@zorvy/utils";
import { loggedRetries } from "../loggedRetries.ts";
import { readEmptyDocument } from "./emptyPackages/readEmptyDocument.ts";
import type { OpenedFile } from "./OpenedFile.ts";
import { openTextDocument, toOpenedFile } from "./openTextDocument.ts";
import { openPackageFile, type PackageFile, readPackageFile, sha256 } from "./readPackageFile.ts";
import { Stopwatch } from "./Stopwatch.ts";

/** `file` is missing if the file contains another kind of document. */
type Opening = FileResult<{ conversion: ConversionResult; file?: OpenedFile; bytes?: readonly Uint8Array[] }>;

/** Opens a file or creates a new document. Parts that were already unpacked for `begun` aren't unpacked again. */
export async function openFile(input: OpenInput, begun?: PackageFile): Promise<Opening> {
  const { path, data } = input;
  const stopwatch = new Stopwatch();
  if (!path && !data) {
    logger.info("Open empty file", "desktop");
    return openingOf(await openEmpty(input, stopwatch), stopwatch);
  }
  logger.info("Open file process started", "desktop", { additional: { path } });
  const opening = await openSource(input, stopwatch, begun);
  if (!opening.ok) {
    const { error } = opening;
    logger.error("File read failed", "desktop", { error, additional: { path, errorCode: error.code } });
  }
  return opening;
}

async function openSource(input: OpenInput, stopwatch: Stopwatch, begun: PackageFile | undefined): Promise<Opening> {
  const { kind: expected, path, data } = input;
  if (data) stopwatch.note({ reusedSniffBuffer: true });
  const source = await stopwatch.time("read", () => readSource(input));
  if (!source.ok) return source;
  const { bytes, contents } = source.payload;
  stopwatch.note({ fileSize: bytes.length });
  // What was unpacked earlier is reused only if its bytes equal those just read. If the file
  // changed in between, the comparison isn't 0 and the new bytes are unpacked, so the digest and
  // the archive belong to the same contents.
  const file = await stopwatch.time("unzip", () =>
    begun && Buffer.compare(begun.bytes, bytes) === 0 ? ok(begun) : openPackageFile(bytes),
  );
  if (!file.ok) return file;
  const { archive, mainPart } = file.payload;
  const actual = mainPart.kind;
  if (actual !== expected) {
    const additional = { path, expected: DocumentKind[expected], actual: DocumentKind[actual] };
    logger.info("File content kind differs from the expected kind", "desktop", { additional });
    // A mismatch counts as a success, so `openFile` doesn't log it as a failed read. The result
    // carries the bytes but no `file`, because nothing was converted.
    return ok({ conversion: { type: "kind-mismatch", actual, data: bytes } });
  }
  const { entries, totalEntries } = archive;
  logger.info("Processing document contents", "desktop", { additional: { path, totalEntries } });
  const xmlEntries = entries.filter((entry) => isXmlPart(entry.path)).length;
  stopwatch.note({ totalEntries, xmlEntries, assetEntries: entries.length - xmlEntries });
  const hasPictures = entries.some((entry) => entry.path.includes("/media/"));
  const opening = openingOf(await convert(file.payload, input, stopwatch), stopwatch, { contents, hasPictures });
  if (!opening.ok) return opening;
  logger.info("File opened successfully", "desktop", { additional: { path, entriesCount: entries.length } });
  return ok({ ...opening.payload, bytes: [bytes] });
}

/**
 * The dimensions are taken from the stopwatch when this is called, which is after the awaited
 * conversion, so they can include its timings.
 */
function openingOf(
  opened: FileResult<OpenedFile>,
  { dimensions }: Stopwatch,
  facts: { contents?: FileContents; hasPictures: boolean } = { hasPictures: false },
): Opening {
  if (!opened.ok) return opened;
  const file = opened.payload;
  return ok({ conversion: { type: "opened", documentId: file.documentId, ...facts, dimensions }, file });
}

async function readSource({
  path,
  data,
  expectedDigest,
}: OpenInput): Promise<FileResult<{ bytes: Uint8Array; contents: FileContents }>> {
  // Read before the contents: if another program writes the file in the meantime, the next save notices it.
  const status = await FileSystem.getStat(path, { bigint: true });
  const bytes = data ? ok(data) : await FileSystem.readBuffer(path, { retry: loggedRetries("File read", path) });
  if (!bytes.ok) return bytes;
  const digest = sha256(bytes.payload);
  // Without an expected digest any contents are accepted. With one, different bytes end the
  // opening here, before they are unpacked.
  if (expectedDigest !== undefined && digest !== expectedDigest) {
    const metadata = { reason: "Original archive changed since opening" };
    return err(new FileOperationError("READ_ERROR", { path, operation: "read", metadata }));
  }
  // A failed stat doesn't prevent the opening; the contents then merely have no version.
  const version = status.ok ? fileVersion(status.payload) : undefined;
  return ok({ bytes: bytes.payload, contents: { digest, version } });
}

async function openEmpty(input: OpenInput, stopwatch: Stopwatch): Promise<FileResult<OpenedFile>> {
  if (input.kind === DocumentKind.DOC) return ok(await openTextDocument(await readEmptyDocument(), input, stopwatch));
  return (await loadWorkbooks()).openEmpty(input, stopwatch);
}

async function convert(file: PackageFile, input: OpenInput, stopwatch: Stopwatch): Promise<FileResult<OpenedFile>> {
  // The kind of the file was already compared with `input.kind`, so the input alone decides here.
  // A workbook gets the archive itself and skips `readPackageFile`.
  if (input.kind === DocumentKind.XLS) return (await loadWorkbooks()).open(file.archive, input, stopwatch);
  const read = await readPackageFile(file, stopwatch);
  if (!read.ok) return read;
  const { isLoaded, replaceId } = input;
  if (!isLoaded || !replaceId) return ok(await openTextDocument(read.payload, input, stopwatch));
  const { assets, damagedAssets, originals } = read.payload;
  // The assets and originals are available at once, but the model isn't built, and `replaceId`
  // becomes the document id without a look at the stored one. The function holds the package file
  // rather than the snapshot, so each call of `serve` unpacks and converts again.
  return ok(toOpenedFile(replaceId, { assets, damagedAssets, originals }, () => serveLater(file, input)));
}

async function serveLater(file: PackageFile, input: OpenInput): ReturnType<OpenedFile["serve"]> {
  // Clearing `isLoaded` makes `convert` take the direct way. If it stayed set, `convert` would
  // return another postponed file, whose `serve` would end up here again. The new stopwatch keeps
  // these timings apart from those of the opening.
  const opened = unwrap(await convert(file, { ...input, isLoaded: false }, new Stopwatch()));
  return opened.serve();
}

/** Loaded on demand, because text documents don't need it. */
async function loadWorkbooks() {
  return (await import("./WorkbookFile.ts")).WorkbookFile;
}
