import { type AssetStub, assetIdOfStub, type PackedPart } from "@zorvy/core-contracts";
import { desktopService } from "@zorvy/editor-shared";
import { unwrap, VError } from "@zorvy/utils";
import { devtoolsSettingsStore } from "../settings/DevtoolsSettingsStore.ts";

/** The parts of a package file by their paths. */
export type PackageParts = Record<string, Uint8Array | PackedPart>;

/** Returns the parts that saving the document now would write. Neither the file nor the save state changes. */
export async function captureParts(): Promise<PackageParts> {
  const { snapshot, assets } = await desktopService.capture();
  const own = new Map(assets.map(({ reference, bytes }) => [assetIdOfStub(reference), bytes]));
  const bytesOf = async ({ userId, index = 0 }: AssetStub, path: string) => {
    const bytes = own.get(assetIdOfStub({ userId, index })) ?? (await desktopService.getAsset({ userId, index }));
    if (bytes) return bytes;
    throw new VError("{path} can't be read", { additional: { path } });
  };
  const parts = Object.entries(snapshot).map(
    async ([path, part]) => [path, isAsset(part) ? await bytesOf(part, path) : part] as const,
  );
  return Object.fromEntries(await Promise.all(parts));
}

/** Packs parts into a file. The main process does it, so that the renderer needn't load the code for that. */
export async function packParts(parts: PackageParts): Promise<Uint8Array> {
  return unwrap(await devtoolsSettingsStore.api.PackParts.ask(parts), (reason) => new VError(`${reason}`));
}

function isAsset(part: Uint8Array | PackedPart | AssetStub): part is AssetStub {
  return !(part instanceof Uint8Array) && part.t_ === "asset";
}
