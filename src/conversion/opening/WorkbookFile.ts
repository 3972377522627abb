import { DocumentKind } from "@zorvy/constants";
import { ArchiveReader, type PackedPart } from "@zorvy/core-contracts";
import type { OpenedSpreadsheet, OpenInput } from "@zorvy/desktop-ipc";
import type { FileResult } from "@zorvy/files";
import { err, ok, unwrap } from "@zorvy/utils";
import { createEmptySpreadsheet, packWorkbook, readSpreadsheetPackage } from "@zorvy/workbook";
import { type DocumentIdOptions, ensureDocumentId } from "./ensureDocumentId.ts";
import type { OpenedFile } from "./OpenedFile.ts";
import { packageErrorOf } from "./readPackageFile.ts";
import { Stopwatch } from "./Stopwatch.ts";

interface Converted {
  documentId: string;
  /** Missing if a renderer has it already. */
  content?: OpenedSpreadsheet;
}

/**
 * A workbook in the worker. After its renderer has received the model, only the compressed archive is kept, so the
 * workbook is read again if the renderer is reloaded. Every entry of the archive is an asset, and its index is its
 * position there.
 */
export class WorkbookFile implements OpenedFile {
  readonly method = "openSpreadsheet";
  readonly documentId: string;
  readonly #archive: ArchiveReader;
  #content: OpenedSpreadsheet | undefined;

  private constructor(archive: ArchiveReader, { documentId, content }: Converted) {
    this.#archive = archive;
    this.documentId = documentId;
    this.#content = content;
  }

  static async open(archive: ArchiveReader, input: OpenInput, stopwatch: Stopwatch): Promise<FileResult<OpenedFile>> {
    const { isLoaded, replaceId } = input;
    if (isLoaded && replaceId) return ok(new WorkbookFile(archive, { documentId: replaceId }));
    const converted = await convert(archive, input, stopwatch);
    return converted.ok ? ok(new WorkbookFile(archive, converted.payload)) : converted;
  }

  static async openEmpty(input: OpenInput, stopwatch: Stopwatch): Promise<FileResult<OpenedFile>> {
    return WorkbookFile.open(unwrap(ArchiveReader.open(await createEmptySpreadsheet())), input, stopwatch);
  }

  async serve(): Promise<OpenedSpreadsheet> {
    const content = this.#content;
    this.#content = undefined;
    return content ?? unwrap(await convert(this.#archive, { replaceId: this.documentId }, new Stopwatch())).content;
  }

  readAsset(index: number): { bytes: Uint8Array; isDamaged: boolean } | undefined {
    const entry = this.#archive.entries[index];
    if (!entry) return undefined;
    const sound = this.#archive.read(entry);
    const read = sound.ok ? sound : this.#archive.readUnchecked(entry);
    return { bytes: read.ok ? read.payload : new Uint8Array(), isDamaged: !sound.ok };
  }

  copyAsset(index: number): Uint8Array | PackedPart | undefined {
    // A renderer that saves already has the model, even if it received it from a previous worker.
    this.#content = undefined;
    const entry = this.#archive.entries[index];
    const packed = entry && this.#archive.readPacked(entry);
    return packed?.ok ? packed.payload : this.readAsset(index)?.bytes;
  }
}

async function convert(
  archive: ArchiveReader,
  ids: DocumentIdOptions,
  stopwatch: Stopwatch,
): Promise<FileResult<Required<Converted>>> {
  let documentId = "";
  const read = await stopwatch.time("convertMs", () =>
    readSpreadsheetPackage(archive, {
      beginStage: stopwatch.begin,
      async prepareWorkbook(root, { path }) {
        const mainPart = { kind: DocumentKind.XLS, path };
        documentId = await stopwatch.time("docId", () => ensureDocumentId({ [path]: root }, mainPart, ids));
      },
    }),
  );
  if (!read.ok) return err(packageErrorOf(read.error));
  const content = await stopwatch.time("encodeMs", () => packWorkbook(read.payload));
  return ok({ documentId, content });
}
