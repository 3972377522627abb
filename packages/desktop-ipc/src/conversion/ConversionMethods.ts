import type { PackageValue } from "@zorvy/core-contracts";
import type { NamespaceContext } from "@zorvy/ooxml-transformer";
import { unwrap, VError } from "@zorvy/utils";
import type { WorkbookPiece } from "@zorvy/workbook";
import type { Answer } from "../peer/ChannelAdapter.ts";
import { copyMessage, decodeBinaryMessage, encodeBinaryMessage } from "../transfer/binaryMessage.ts";

/**
 * What an editor page and its conversion worker say to each other.
 *
 * The page offers a port on its kind's channel of `conversionChannels`. Over that, one request after another travels in
 * a `BinaryTransfer` as a `ConversionRequest`, and is answered by a `ConversionReply`. A port that closes is replaced
 * by a new one, on which the same document is served again.
 */
export interface ConversionMethods {
  openDocument: { input: null; payload: OpenedDocument };
  openSpreadsheet: { input: null; payload: OpenedSpreadsheet };
  /** The bytes of an asset of the opened file, by its stub's `index`. */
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

/** A text document. */
export interface OpenedDocument {
  /** The model, in pieces. Only the two ends know what their entries mean. */
  chunk: EncodedValue<unknown[]>[];
  /** All that the model doesn't hold: the main part is an empty element. Only a save needs it. */
  source: OpenedPackage;
  /** Whether it has content that users would expect to edit, and can't. */
  hasUnsupportedContent: boolean;
}

/** A workbook with its package. */
export type OpenedSpreadsheet = WorkbookPiece[];

/** The first screen of a workbook that opens on a long sheet. */
export interface FirstRows {
  /** A workbook whose active sheet has few rows more than that. */
  pieces: WorkbookPiece[];
  /** The rows that are there, from the first up to before the second. */
  rows: readonly [first: number, end: number];
}

/** The package of an opened file. Its trees are written back by an `OoxmlTransformer` whose `ctx` is the `context`. */
export interface OpenedPackage {
  parts: [path: string, value: EncodedValue<PackageValue>][];
  context: NamespaceContext;
}

/**
 * A value in the bytes of a binary message. The worker encodes each once, however often a page is loaded again, and the
 * page decodes one after another, so that it can do other things in between.
 */
export type EncodedValue<Value> = Uint8Array & { readonly encoded?: Value };

/** Throws when the value is too long for a message. */
export function encodeValue<Value>(value: Value): EncodedValue<Value> {
  // A copy, since the encoder's own buffer has room for far more.
  return copyMessage(unwrap(encodeBinaryMessage(value), (reason) => new VError(reason)));
}

export function decodeValue<Value>(encoded: EncodedValue<Value>): Value {
  return decodeBinaryMessage(encoded, "file") as Value;
}
