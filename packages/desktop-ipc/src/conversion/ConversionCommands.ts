import type { DocumentKind } from "@zorvy/constants";
import type { AtomicWriteOptions, FileErrorCode, FileVersion } from "@zorvy/files";
import type { Result } from "@zorvy/utils";
import type { AssetReference, CapturedSnapshot } from "../payloads/capturedSnapshot.ts";
import type { EncodedValue } from "./ConversionMethods.ts";

/** Requests of the main process to a window's conversion worker. */
export interface ConversionCommands {
  /** Returns the encoded first screen of a long document. `undefined` for short documents and malformed files. */
  beginning: { input: Pick<OpenInput, "path" | "flags">; payload: EncodedValue<unknown> | undefined };
  /** Opens a file, which then replaces the previous one for the renderer. */
  open: { input: OpenInput; payload: ConversionResult };
  /** Writes a document that the renderer has captured. */
  save: { input: SaveInput; payload: SavedFile };
  /** Returns the bytes of the file that was opened or saved last, once. */
  bytes: { input: object; payload: Uint8Array | undefined };
  /** Whether a file is a valid package. Doesn't affect the opened file. */
  check: { input: CheckInput; payload: boolean };
  /** Returns the bytes of an asset of the opened file. */
  asset: { input: AssetReference; payload: Uint8Array | undefined };
}
export type ConversionMethod = keyof ConversionCommands;

export interface OpenInput {
  kind: DocumentKind;
  /** An empty string for a document without a file. */
  path: string;
  /**
   * The bytes of the file, if the main process already has them. Without `path` and `data`, a new document is created.
   */
  data?: Uint8Array;
  /** The required digest of the bytes. */
  expectedDigest?: string;
  /** The id to use instead of the one in the file. */
  replaceId?: string;
  /** The id to use if the file has none. */
  fallbackId?: string;
  /** The enabled features. */
  flags?: readonly string[];
  /**
   * Whether a renderer already has the document. It is then only converted when another renderer requests it. Used
   * together with `replaceId`.
   */
  isLoaded?: boolean;
}

/** The contents of a file at some time. */
export interface FileContents {
  /** SHA-256 of its bytes, in hexadecimal digits. */
  digest: string;
  /** Missing if the file's status couldn't be read. */
  version?: FileVersion;
}

export type ConversionResult =
  | {
      type: "opened";
      documentId: string;
      /** Missing for a new document. */
      contents?: FileContents;
      /** Whether the renderer may still request pictures after it shows the document. */
      hasPictures: boolean;
      /** The duration of each stage in milliseconds, and the amount of data. */
      dimensions: Readonly<Record<string, number | boolean>>;
    }
  /** The file holds another kind of document than expected. `data` are its bytes. */
  | { type: "kind-mismatch"; actual: DocumentKind; data: Uint8Array };

export interface SaveInput {
  path: string;
  document: CapturedSnapshot;
  /**
   * Properties to write into the file: who saves it and, for a new document, when it was first saved, in milliseconds
   * since 1970.
   */
  author?: string;
  firstSavedAt?: number;
  options?: AtomicWriteOptions;
  /**
   * The path at which the digest of the new file is stored before the file is written. Ignored if its folder is
   * missing.
   */
  digestPath?: string;
}

export interface CheckInput {
  kind: DocumentKind;
  path: string;
}

export interface SavedFile {
  bytesWritten: number;
  /** How many milliseconds it took to build the package, without writing it. */
  buildMs: number;
  contents: FileContents;
}

/** A `FileOperationError` as sent between processes. */
export interface ConversionFailure {
  code: FileErrorCode;
  reason?: string;
}

/**
 * Messages to the worker. "attach" comes with the port of the renderer, whose documents are counted by `generation`.
 */
export type WorkerRequest =
  | { id: number; method: ConversionMethod; input: unknown }
  /** Asks the worker to end a request early. The response is sent nevertheless. */
  | { method: "stop"; id: number }
  | { method: "attach"; generation: number }
  | { method: "disconnect" };

/** Messages from the worker. */
export type WorkerReport =
  | { id: number; result: Result<unknown, ConversionFailure> }
  /** Sent regularly while the worker processes a request. */
  | { isWorking: true }
  /** The port of this generation was closed. */
  | { detached: number }
  /** Sent once per generation: how long the document took to encode for the renderer, and the resulting size. */
  | { openingEncoded: OpeningEncoding; generation: number }
  /** A line of the worker's log, as JSON. */
  | { log: string };

export interface OpeningEncoding {
  durationMs: number;
  bytes: number;
}
