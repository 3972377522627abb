import { assetIdOfStub, isEmbeddedStub } from "@zorvy/core-contracts";
import { assetManager, decodePicture, type FramedPicture } from "@zorvy/graphics";
import { when } from "@zorvy/signals";
import { fromBase64 } from "@zorvy/utils";
import type { PartNode } from "@zorvy/workbook";

type BlipNode = PartNode<"a:CT_Blip">;

const embedded = new WeakMap<object, Blob>();

/** Loads the picture of a drawing. Its content is `undefined` if there is no image. */
export async function pictureOfAnchor({ blipFill, spPr }: PartNode<"xdr:CT_Picture">): Promise<FramedPicture> {
  const { blip, srcRect, stretch } = blipFill ?? {};
  const source = blip && (await sourceOfBlip(blip));
  const { rot, flipH, flipV } = spPr?.xfrm ?? {};
  return {
    content: source && (await decodePicture(source)),
    fetchSource: () => Promise.resolve(source),
    rot,
    flipH,
    flipV,
    srcRect,
    stretchRect: stretch?.fillRect,
  };
}

/** Returns the file of an image. It is the same object as long as the renderer keeps it. */
export async function sourceOfBlip({
  content,
  contentType,
}: Pick<BlipNode, "content" | "contentType">): Promise<Blob | undefined> {
  if (!content) return undefined;
  if (isEmbeddedStub(content)) {
    const known = embedded.get(content) ?? new Blob([fromBase64(content.contents)], { type: contentType });
    embedded.set(content, known);
    return known;
  }
  const id = assetIdOfStub(content);
  await assetManager.ensureDownload(id);
  return assetManager.getAsset(id)?.trustedSource;
}

/** Why an image can't be shown: it is still loading, it was found to be unsafe, or it is damaged or missing. */
export type PictureAbsence = "loading" | "unsafe" | "broken";

export function getPictureAbsence(content: BlipNode["content"]): PictureAbsence {
  const record = content && !isEmbeddedStub(content) ? assetManager.getAsset(assetIdOfStub(content)) : undefined;
  if (record?.status === "UNSAFE") return "unsafe";
  return record?.isBusy || record?.status === "UNTRUSTED" ? "loading" : "broken";
}

/**
 * Calls `listener` once when an image has another file than `shown`, or is absent for another reason. Returns a
 * function that stops watching.
 */
export function watchPictureSource(
  content: BlipNode["content"],
  shown: Blob | undefined,
  listener: () => void,
): () => void {
  if (!content || isEmbeddedStub(content)) return () => {};
  const id = assetIdOfStub(content);
  const absence = getPictureAbsence(content);
  return when(
    () => assetManager.getAsset(id)?.trustedSource !== shown || getPictureAbsence(content) !== absence,
    listener,
  );
}
