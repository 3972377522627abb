import type { DocumentKind } from "@zorvy/constants";
import type { AtomicWriteOptions, FileErrorCode, FileVersion } from "@zorvy/files";
import type { Result } from "@zorvy/utils";
import type { AssetReference, CapturedSnapshot } from "../payloads/capturedSnapshot.ts";
import type { EncodedValue } from "./ConversionMethods.ts";

/** What the main process asks of a window's conversion worker. */
export interface ConversionCommands {
  /** The first screen of a long document, as its page knows it. Nothing for any other file, be it sound or not. */
  beginning: { input: Pick<OpenInput, "path" | "flags">; payload: EncodedValue<unknown> | undefined };
  /** Opens a file, which the worker then serves to the page in place of the one before. */
  open: { input: OpenInput; payload: Conversion };
  /** Writes a document as the page has captured it. */
  save: { input: SaveInput; payload: SavedFile };
  /** The bytes of the file that was opened or saved last, if nobody has taken them yet. */
  bytes: { input: object; payload: Uint8Array | undefined };
  /** Whether a file is a whole package. The opened one stays as it is. */
  check: { input: CheckInput; payload: boolean };
  /** The bytes of an asset of the opened file. */
  asset: { input: AssetReference; payload: Uint8Array | undefined };
}
export type ConversionMethod = keyof ConversionCommands;

export interface OpenInput {
  kind: DocumentKind;
  /** Empty for a document without a file. */
  path: string;
  /** The file's bytes, where the main process has them already. With neither a path nor data a new document begins. */
  data?: Uint8Array;
  /** The digest that the bytes must have. */
  expectedDigest?: string;
  /** The document's id, whatever the file says. */
  replaceId?: string;
  /** The document's id if the file has none. */
  fallbackId?: string;
  /** The features that are switched on. */
  flags?: readonly string[];
  /** A page has the document already, so it is converted only when another page asks for it. Goes with `replaceId`. */
  isLoaded?: boolean;
}

/** What a file held at some moment. */
export interface FileContents {
  /** SHA-256 of its bytes, in hexadecimal digits. */
  digest: string;
  /** Missing when the file's status couldn't be read. */
  version?: FileVersion;
}

export type Conversion =
  | {
      type: "opened";
      documentId: string;
      /** Missing for a new document. */
      contents?: FileContents;
      /** Whether the page may still ask for pictures once it shows the document. */
      hasPictures: boolean;
      /** How many milliseconds each stage took, and how much there was to do. */
      dimensions: Readonly<Record<string, number | boolean>>;
    }
  /** The file holds another kind of document than asked for; `data` are its bytes. */
  | { type: "kind-mismatch"; actual: DocumentKind; data: Uint8Array };

export interface SaveInput {
  path: string;
  document: CapturedSnapshot;
  /** What the file shall tell of itself: who saves it, and when a new document was saved first, in milliseconds. */
  author?: string;
  firstSavedAt?: number;
  options?: AtomicWriteOptions;
  /** Where to note the digest of the new file before it is written. Nothing is noted if the folder is missing. */
  digestPath?: string;
}

export interface CheckInput {
  kind: DocumentKind;
  path: string;
}

export interface SavedFile {
  bytesWritten: number;
  /** How long it took to make the package, before anything was written. */
  buildMs: number;
  contents: FileContents;
}

/** A `FileOperationError` on its way between processes. */
export interface ConversionFailure {
  code: FileErrorCode;
  reason?: string;
}

/** Messages to the worker. With "attach" comes the port of the page that was loaded as number `generation`. */
export type WorkerRequest =
  | { id: number; method: ConversionMethod; input: unknown }
  /** Nobody needs the answer to this request any longer. It comes all the same, and sooner. */
  | { method: "stop"; id: number }
  | { method: "attach"; generation: number }
  | { method: "disconnect" };

/** Messages of the worker. */
export type WorkerReport =
  | { id: number; result: Result<unknown, ConversionFailure> }
  /** Comes every now and then while the worker is busy with a request. */
  | { isWorking: true }
  /** The port of this generation has closed. */
  | { detached: number }
  /** How long it took to encode the document for the page of this generation, and into how many bytes. Comes once. */
  | { openingEncoded: OpeningEncoding; generation: number }
  /** A line of its log, in JSON. */
  | { log: string };

export interface OpeningEncoding {
  durationMs: number;
  bytes: number;
}
