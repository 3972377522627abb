import { type AssetStub, assetIdOfStub, joinBytes, type PackedPart, writePackage } from "@zorvy/core-contracts";
import { desktopService } from "@zorvy/editor-shared";

/** Makes the file that a save would write now. The document's own file and its state stay as they are. */
export async function packDocument(): Promise<Uint8Array> {
  const { snapshot, assets } = await desktopService.capture();
  const bytesById = new Map(assets.map(({ reference, bytes }) => [assetIdOfStub(reference), bytes]));
  const stubs = Object.values(snapshot).filter(isAsset);
  await Promise.all(
    stubs.map(async ({ userId, index = 0 }) => {
      const id = assetIdOfStub({ userId, index });
      const bytes = bytesById.get(id) ?? (await desktopService.getAsset({ userId, index }));
      if (bytes) bytesById.set(id, bytes);
    }),
  );
  return joinBytes([...writePackage(snapshot, (stub) => bytesById.get(assetIdOfStub(stub)))]);
}

function isAsset(part: Uint8Array | PackedPart | AssetStub): part is AssetStub {
  return !(part instanceof Uint8Array) && part.t_ === "asset";
}
