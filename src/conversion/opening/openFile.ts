import { DocumentKind } from "@zorvy/constants";
import type { Conversion, FileContents, OpenInput } from "@zorvy/desktop-ipc";
import { FileOperationError, type FileResult, FileSystem, fileVersion } from "@zorvy/files";
import { err, ok, unwrap } from "@zorvy/utils";
import { loggedRetries } from "../loggedRetries.ts";
import { readEmptyDocument } from "./emptyPackages/readEmptyDocument.ts";
import type { OpenedFile } from "./OpenedFile.ts";
import { keepTextDocument, openTextDocument } from "./openTextDocument.ts";
import { openPackageFile, type PackageFile, readPackageFile, sha256 } from "./readPackageFile.ts";
import { Stopwatch } from "./Stopwatch.ts";

/** There is no `file` when it holds another kind of document. */
type Opening = FileResult<{ conversion: Conversion; file?: OpenedFile; bytes?: readonly Uint8Array[] }>;

/** Opens a file or begins a new document. Of a file that was `begun`, what is already unpacked isn't unpacked again. */
export async function openFile(input: OpenInput, begun?: PackageFile): Promise<Opening> {
  const { kind, path, data } = input;
  const stopwatch = new Stopwatch();
  if (!path && !data) return openingOf(await openEmpty(input, stopwatch), stopwatch);

  const source = await stopwatch.time("read", () => readSource(input));
  if (!source.ok) return source;
  const { bytes, contents } = source.payload;
  stopwatch.add("fileSize", bytes.length);
  const isBegun = begun && Buffer.compare(begun.bytes, bytes) === 0;
  const file = isBegun ? ok(begun) : await stopwatch.time("unzip", () => openPackageFile(bytes));
  if (!file.ok) return file;
  const { archive, mainPart } = file.payload;
  const actual = mainPart.kind;
  if (actual !== kind) return ok({ conversion: { type: "kind-mismatch", actual, data: bytes } });
  const hasPictures = archive.entries.some((entry) => entry.path.includes("/media/"));
  const opening = openingOf(await convert(file.payload, input, stopwatch), stopwatch, { contents, hasPictures });
  return opening.ok ? ok({ ...opening.payload, bytes: [bytes] }) : opening;
}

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
  // Comes first: if another program writes the file while it is read, the next save notices.
  const status = await FileSystem.getStat(path, { bigint: true });
  const bytes = data ? ok(data) : await FileSystem.readBuffer(path, { retry: loggedRetries("File read", path) });
  if (!bytes.ok) return bytes;
  const digest = sha256(bytes.payload);
  if (expectedDigest !== undefined && digest !== expectedDigest) {
    const metadata = { reason: "Original archive changed since opening" };
    return err(new FileOperationError("READ_ERROR", { path, operation: "read", metadata }));
  }
  const version = status.ok ? fileVersion(status.payload) : undefined;
  return ok({ bytes: bytes.payload, contents: { digest, version } });
}

async function openEmpty(input: OpenInput, stopwatch: Stopwatch): Promise<FileResult<OpenedFile>> {
  if (input.kind === DocumentKind.DOC) return ok(await openTextDocument(await readEmptyDocument(), input, stopwatch));
  return (await loadWorkbooks()).openEmpty(input, stopwatch);
}

async function convert(file: PackageFile, input: OpenInput, stopwatch: Stopwatch): Promise<FileResult<OpenedFile>> {
  if (input.kind === DocumentKind.XLS) return (await loadWorkbooks()).open(file.archive, input, stopwatch);
  const read = await readPackageFile(file, stopwatch);
  if (!read.ok) return read;
  const { isLoaded, replaceId } = input;
  if (!isLoaded || !replaceId) return ok(await openTextDocument(read.payload, input, stopwatch));
  const { assets, damagedAssets, originals } = read.payload;
  return ok(keepTextDocument(replaceId, { assets, damagedAssets, originals }, () => serveLater(file, input)));
}

async function serveLater(file: PackageFile, input: OpenInput): ReturnType<OpenedFile["serve"]> {
  const opened = unwrap(await convert(file, { ...input, isLoaded: false }, new Stopwatch()));
  return opened.serve();
}

/** Text documents do without it. */
async function loadWorkbooks() {
  return (await import("./WorkbookFile.ts")).WorkbookFile;
}
