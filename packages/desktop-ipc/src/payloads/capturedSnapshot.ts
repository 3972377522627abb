import * as v from "valibot";

export const byteArray = v.custom<Uint8Array>((value) => value instanceof Uint8Array);

/** Identifies an asset of a document. Only assets of the opened file have no user id. */
export const assetReference = v.object({
  userId: v.optional(v.pipe(v.number(), v.safeInteger())),
  index: v.pipe(v.number(), v.safeInteger(), v.minValue(0)),
});
export type AssetReference = v.InferOutput<typeof assetReference>;

const assetStub = v.object({
  t_: v.literal("asset"),
  ...v.partial(assetReference).entries,
  hash: v.optional(v.string()),
  size: v.optional(v.number()),
});
/** A compressed part that can be copied to another package as it is. */
export const packedPart = v.object({
  t_: v.literal("packed"),
  data: v.array(byteArray),
  method: v.number(),
  size: v.number(),
  checksum: v.number(),
});
const assets = v.array(v.object({ reference: assetReference, bytes: byteArray }));

/**
 * The captured state of a document: its package, as `encodePackageDeferred` writes it, and the assets that aren't in
 * the opened file. The renderer writes the XML in short steps, so that no process has to handle the whole document at
 * once.
 */
export const capturedSnapshot = v.object({
  snapshot: v.record(v.string(), v.union([byteArray, packedPart, assetStub])),
  assets,
});
export type CapturedSnapshot = v.InferOutput<typeof capturedSnapshot>;
export type CapturedAsset = CapturedSnapshot["assets"][number];

/** The document for the hidden print window. Only the editors use `parameters`. */
export const printSnapshot = v.object({ ...capturedSnapshot.entries, parameters: v.unknown() });
export type PrintSnapshot = v.InferOutput<typeof printSnapshot>;

/** Where to save a document. */
export enum SaveType {
  /** Its own file. */
  OVERRIDE = 0,
  /** A file that the user chooses. */
  NEW_FILE = 1,
}

export const saveRequest = v.object({
  ...capturedSnapshot.entries,
  saveType: v.enum(SaveType),
  /** The version returned for the last change of the document's state before the capture. */
  snapshotVersion: v.number(),
});
export type SaveRequest = v.InferOutput<typeof saveRequest>;
