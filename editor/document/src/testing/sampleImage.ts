import { isAssetStub, type PackageSnapshot } from "@zorvy/core-contracts";
import { GREY_PICTURE } from "@zorvy/editor-shared";
import { AssetRecord } from "@zorvy/graphics";
import { fromBase64 } from "@zorvy/utils";

export const sampleBytes = fromBase64(GREY_PICTURE);

/** An image in the state that it has after the user has inserted it. */
export const sampleImage = new AssetRecord("1:1").receive(new Blob([sampleBytes], { type: "image/png" }), "ab", "SAFE");

/** Adds the data of inserted images to a saved package, which a window would otherwise provide. */
export function withSampleImages(saved: PackageSnapshot): PackageSnapshot {
  for (const [path, part] of Object.entries(saved)) {
    if (isAssetStub(part) && part.userId !== undefined) saved[path] = { t_: "embedded", contents: GREY_PICTURE };
  }
  return saved;
}
