import { pageAssets } from "@zorvy/editor-shared";
import { type PictureInsertion, readPictureFile, remotePictureAcquirer } from "@zorvy/editor-shared/pictures";
import { fromBase64, pictureType, toResult } from "@zorvy/utils";
import { commandManager } from "../../editing/CommandManager.ts";
import { copySourceIdOf, type Fragment, nodesIn } from "../Fragment.ts";
import type { LoadedImages } from "./Adoption.ts";

/** Hands the images of a fragment to the asset manager. Those that can't be had are missing in the result. */
export async function loadImages({ source, images, blocks }: Fragment): Promise<LoadedImages> {
  const loaded = new Map<string, PictureInsertion>();
  if (source?.copySourceId === copySourceIdOf(commandManager.document)) return loaded;
  const extents = new Map(nodesIn(blocks).map(({ embed, drawing }) => [embed, drawing?.extent]));
  const loads = Object.entries(images).map(async ([name, address]) => {
    const image = await toResult(source ? loadOwn(address) : loadForeign(address, extents.get(name)));
    if (image.ok && image.payload) loaded.set(name, image.payload);
  });
  await Promise.all(loads);
  return loaded;
}

/** Its picture has a size already, and it may be of any kind that a file can hold. */
async function loadOwn(address: string): Promise<PictureInsertion> {
  return { asset: await pageAssets().upload(blobOf(address)), width: 0, height: 0 };
}

async function loadForeign(address: string, { cx, cy }: { cx?: number; cy?: number } = {}) {
  const isData = /^data:/i.test(address);
  // The text needn't wait for an image from the web whose size it knows.
  if (!isData && cx && cy) return { asset: pageAssets().uploadByURLSync(address), width: cx, height: cy };
  const download = isData ? undefined : await remotePictureAcquirer.downloadBlob(address);
  if (download && !download.ok) return undefined;
  const picture = await readPictureFile({ blob: download?.payload ?? blobOf(address) });
  return picture.ok ? picture.payload : undefined;
}

function blobOf(address: string): Blob {
  const bytes = fromBase64(decodeURIComponent(address.slice(address.indexOf(",") + 1)));
  return new Blob([bytes], { type: pictureType(bytes) });
}
