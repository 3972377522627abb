import { documentAssets } from "@zorvy/editor-shared";
import { fetchPastedPicture, type PictureInsertion, readPictureFile } from "@zorvy/editor-shared/pictures";
import { fromBase64, pictureType, toResult } from "@zorvy/utils";
import { commandManager } from "../../editing/CommandManager.ts";
import { copySourceIdOf, type Fragment, withDescendants } from "../Fragment.ts";
import type { LoadedImage, LoadedImages } from "./FragmentAdoption.ts";

/** Width and height of an image until its size is known, in pixels. */
const PROVISIONAL_SIDE = 96;

/** Adds the images of a fragment to the asset manager. Images that fail to load are missing in the result. */
export async function loadImages({ source, images, blocks }: Fragment): Promise<LoadedImages> {
  const loaded = new Map<string, LoadedImage>();
  if (source?.copySourceId === copySourceIdOf(commandManager.document)) return loaded;
  const extents = new Map(withDescendants(blocks).map(({ embed, drawing }) => [embed, drawing?.extent]));
  const loads = Object.entries(images).map(async ([name, address]) => {
    const image = await toResult(source ? loadCopiedImage(address) : loadWebImage(address, extents.get(name)));
    if (image.ok && image.payload) loaded.set(name, image.payload);
  });
  await Promise.all(loads);
  return loaded;
}

/** Loads an image copied from a document. It has a size already, and can be of any type that files support. */
async function loadCopiedImage(address: string): Promise<PictureInsertion> {
  return { asset: await documentAssets().upload(blobOf(address)), width: 0, height: 0 };
}

async function loadWebImage(address: string, { cx, cy }: { cx?: number; cy?: number } = {}) {
  if (!/^data:/i.test(address)) {
    // Downloads run in the background, because they may take long or fail.
    const asset = fetchPastedPicture(address);
    return cx && cy
      ? { asset, width: cx, height: cy }
      : { asset, width: PROVISIONAL_SIDE, height: PROVISIONAL_SIDE, isProvisional: true };
  }
  const picture = await readPictureFile({ blob: blobOf(address) });
  return picture.ok ? picture.payload : undefined;
}

function blobOf(address: string): Blob {
  const bytes = fromBase64(decodeURIComponent(address.slice(address.indexOf(",") + 1)));
  return new Blob([bytes], { type: pictureType(bytes) });
}
