import type { OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { fromBase64, type Task, toSync, VError } from "@zorvy/utils";
import { joinBytes } from "../archive/joinBytes.ts";
import type { PackedPart } from "../archive/PackedPart.ts";
import {
  type AssetStub,
  isAssetStub,
  isEmbeddedStub,
  isExternalStub,
  type PackageSnapshot,
} from "./PackageSnapshot.ts";

/** The parts of a package in the form in which they are written: as bytes, compressed, or as references to assets. */
export type EncodedPackage = Record<string, Uint8Array | PackedPart | AssetStub>;

/**
 * Writes the XML of a package in steps of a few milliseconds. The transformer must have the namespaces of the trees.
 */
export function* encodePackageDeferred(snapshot: PackageSnapshot, transformer: OoxmlTransformer): Task<EncodedPackage> {
  const encoded: EncodedPackage = Object.create(null);
  for (const [path, value] of Object.entries(snapshot)) {
    if (isExternalStub(value)) throw new VError("The content of {path} is kept elsewhere", { additional: { path } });
    if (isAssetStub(value)) encoded[path] = value;
    else if (isEmbeddedStub(value)) encoded[path] = fromBase64(value.contents);
    else {
      const pieces: Uint8Array[] = [];
      for (const piece of transformer.parseOOJSONDeferred(value)) {
        pieces.push(piece);
        yield;
      }
      encoded[path] = joinBytes(pieces);
    }
  }
  return encoded;
}

export const encodePackage = toSync(encodePackageDeferred);
