import * as v from "valibot";

export const bytes = v.custom<Uint8Array>((value) => value instanceof Uint8Array);

/** What names an asset of a document. Only those that came with the opened file have no user. */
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
/** A part that lies in a package as it will lie in another one. */
export const packedPart = v.object({
  t_: v.literal("packed"),
  data: v.array(bytes),
  method: v.number(),
  size: v.number(),
  checksum: v.number(),
});
const assets = v.array(v.object({ reference: assetReference, bytes }));

/**
 * A document as it stands in a page: its package, as `encodePackageDeferred` writes it, and the assets that the opened
 * file doesn't have. The page writes the XML, in short steps, so that nobody ever has to take in the whole document at
 * once.
 */
export const capturedSnapshot = v.object({
  snapshot: v.record(v.string(), v.union([bytes, packedPart, assetStub])),
  assets,
});
export type CapturedSnapshot = v.InferOutput<typeof capturedSnapshot>;
export type CapturedAsset = CapturedSnapshot["assets"][number];

/** What the hidden print window gets of a document. Only the editors' pages read the `parameters`. */
export const printSnapshot = v.object({ ...capturedSnapshot.entries, parameters: v.unknown() });
export type PrintSnapshot = v.InferOutput<typeof printSnapshot>;

/** How a document is to be written. */
export enum SaveType {
  /** Into its file. */
  OVERRIDE = 0,
  /** Into a file that the user chooses. */
  NEW_FILE = 1,
}

export const saveRequest = v.object({
  ...capturedSnapshot.entries,
  saveType: v.enum(SaveType),
  /** What the main process answered to the last change of the document's state before the capture. */
  snapshotVersion: v.number(),
});
export type SaveRequest = v.InferOutput<typeof saveRequest>;
