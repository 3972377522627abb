import type { PackageValue } from "@zorvy/core-contracts";
import type { NamespaceContext } from "@zorvy/ooxml-transformer";
import { unwrap, VError } from "@zorvy/utils";
import type { WorkbookPiece } from "@zorvy/workbook";
import type { Answer } from "../peer/ChannelAdapter.ts";
import { copyMessage, decodeBinaryMessage, encodeBinaryMessage } from "../transfer/binaryMessage.ts";

/**
 * Requests of an editor's renderer to its conversion worker.
 *
 * The renderer offers a port on the channel that `conversionChannels` has for its kind of document. Requests are sent
 * over that port one after another, as a `ConversionRequest` in a `BinaryTransfer`, and each gets a `ConversionReply`.
 * If the port closes, a new one replaces it and serves the same document.
 */
export interface ConversionMethods {
  openDocument: { input: null; payload: OpenedDocument };
  openSpreadsheet: { input: null; payload: OpenedSpreadsheet };
  /** Returns the bytes of an asset of the opened file, by the `index` of its stub. */
  asset: { input: number; payload: Uint8Array | null };
}

export interface ConversionRequest<Method extends keyof ConversionMethods = keyof ConversionMethods> {
  id: number;
  method: Method;
  input: ConversionMethods[Method]["input"];
}

export interface ConversionReply<Method extends keyof ConversionMethods = keyof ConversionMethods> {
  id: number;
  result: Answer<ConversionMethods[Method]["payload"]>;
}

/** An opened text document. */
export interface OpenedDocument {
  /** The encoded model, in pieces. Only the renderer and the worker know their format. */
  chunk: EncodedValue<unknown[]>[];
  /** Everything that isn't in the model; the main part is an empty element. Only needed for saving. */
  source: OpenedPackage;
  /** Whether the document has content that users would expect to be able to edit, but can't. */
  hasUnsupportedContent: boolean;
}

/** An opened workbook with its package, in pieces. */
export type OpenedSpreadsheet = WorkbookPiece[];

/** The first screen of a workbook whose active sheet is long. */
export interface FirstRows {
  /** The workbook, with only the first rows of its active sheet: a few more than the first screen shows. */
  pieces: WorkbookPiece[];
  /** The included rows, from `first` to before `end`. */
  rows: readonly [first: number, end: number];
}

/** The package of an opened file. An `OoxmlTransformer` with this `context` converts its trees back to XML. */
export interface OpenedPackage {
  parts: [path: string, value: EncodedValue<PackageValue>][];
  context: NamespaceContext;
}

/**
 * A value in the encoding of a binary message. The worker encodes each value only once, even if the renderer reloads,
 * and the renderer decodes the values one by one, so that it isn't blocked.
 */
export type EncodedValue<Value> = Uint8Array & { readonly encoded?: Value };

/** Throws if the value is too long for a message. */
export function encodeValue<Value>(value: Value): EncodedValue<Value> {
  // Copied, because the encoder's buffer is much larger than the message.
  return copyMessage(unwrap(encodeBinaryMessage(value), (reason) => new VError(reason)));
}

export function decodeValue<Value>(encoded: EncodedValue<Value>): Value {
  return decodeBinaryMessage(encoded, "file") as Value;
}
