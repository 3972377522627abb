import { DocumentKind } from "@zorvy/constants";
import {
  type Conversion,
  type FileContents,
  FileOperationError,
  type FileResult,
  FileSystem,
  fileVersion,
  type OpenInput,
} from "@zorvy/desktop";
import { encodeValue, type OpenedDocument, type OpenedPackage, type OpenedSpreadsheet } from "@zorvy/desktop-ipc";
import { err, ok } from "@zorvy/utils";
import { ensureDocumentId } from "./documentId.ts";
import { readEmptyPackage } from "./emptyPackages/readEmptyPackage.ts";
import { type ReadPackage, readPackageFile, sha256 } from "./readPackageFile.ts";
import { Stopwatch } from "./Stopwatch.ts";

/** What is kept of a file for its page: bytes that are ready to be sent, however often the page is loaded. */
export interface OpenedFile {
  content: OpenedDocument | OpenedSpreadsheet;
  /** By the `index` of their stubs. */
  assets: readonly Uint8Array[];
}

/** Opens a file or begins a new document. There is no `file` when it holds another kind of document. */
export async function openFile(input: OpenInput): Promise<FileResult<{ conversion: Conversion; file?: OpenedFile }>> {
  const { kind, path, data } = input;
  const stopwatch = new Stopwatch();
  if (!path && !data) return ok(await convert(await readEmptyPackage(kind), undefined, input, stopwatch));

  const source = await stopwatch.time("read", () => readSource(input));
  if (!source.ok) return source;
  const { bytes, contents } = source.payload;
  const read = await stopwatch.time("parse", () => readPackageFile(bytes, kind));
  if (!read.ok) return read;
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
  const bytes = data ? ok(data) : await FileSystem.readBuffer(path);
  if (!bytes.ok) return bytes;
  const digest = sha256(bytes.payload);
  if (expectedDigest !== undefined && digest !== expectedDigest) {
    const metadata = { reason: "Original archive changed since opening" };
    return err(new FileOperationError("READ_ERROR", { path, operation: "read", metadata }));
  }
  const version = status.ok ? fileVersion(status.payload) : undefined;
  return ok({ bytes: bytes.payload, contents: { digest, version } });
}

async function convert(
  { mainPart, snapshot, context, assets }: ReadPackage,
  contents: FileContents | undefined,
  input: OpenInput,
  stopwatch: Stopwatch,
): Promise<{ conversion: Conversion; file: OpenedFile }> {
  const documentId = await ensureDocumentId(snapshot, mainPart, input);
  const source = await stopwatch.time("encodeSource", () => encodeValue<OpenedPackage>({ snapshot, context }));
  let content: OpenedDocument | OpenedSpreadsheet = { source };
  if (input.kind === DocumentKind.DOC) {
    // Spreadsheets do without the document model, which takes a while to load.
    const { importTextDocument } = await import("./importTextDocument.ts");
    const chunk = await stopwatch.time("import", () => importTextDocument(snapshot));
    content = { chunk: await stopwatch.time("encodeChunk", () => encodeValue(chunk)), source };
  }
  const { durations } = stopwatch;
  return { conversion: { type: "opened", documentId, contents, durations }, file: { content, assets } };
}
