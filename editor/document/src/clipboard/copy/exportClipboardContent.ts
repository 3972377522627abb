/*
 * Gathers what the ranges contain and offers it as plain text, HTML, the editor's own JSON and,
 * for a single picture, PNG. The formats are built from one shared content list while the document
 * is still in its current state. Only the image data is awaited, and it is merged in when the
 * promises resolve.
 */
import { activeHeaderFooter } from "@zorvy/core";
import { assetManager, findDecodedPicture, toVisiblePng } from "@zorvy/graphics";
import { type PageLayout, readFieldText } from "@zorvy/mapper";
import { toBase64 } from "@zorvy/utils";
import { ComputedField, PictureKind, type Range, type TreePictureNode } from "@zorvy/zizove";
import { documentView } from "../../view/DocumentView.ts";
import { type CopiedBlock, copiedParagraphsOf, copyContentOf } from "./copyContentOf.ts";
import { copyRangesToModelFragment, hasOnlyWholeParagraphs } from "./copyRanges.ts";
import { toFragment } from "./toFragment.ts";
import { displayedImageKeyOf, toHtml } from "./toHtml.ts";
import { toPlainText } from "./toPlainText.ts";

/**
 * Returns a copy of some ranges in all clipboard formats, or `undefined` if they are empty. Each window has its own
 * images, so the formats that contain them are promises. If `keepsChanges` is true, one of the formats includes the
 * revisions, for content that will be cut.
 */
export function exportClipboardContent(ranges: readonly Range[], keepsChanges = false) {
  const content = copyContentOf(ranges);
  if (!content.length) return undefined;
  const page = documentView.builder?.pages[activeHeaderFooter.page ?? -1];
  // This must come before the formats are made, because it changes the leaf texts that they read.
  if (page) fillInPageNumbers(content, page);
  const fragment = { ...toFragment(content), staysApart: hasOnlyWholeParagraphs(ranges, content) };
  const html = toHtml(content);
  const withChanges = keepsChanges ? copyRangesToModelFragment(ranges, true) : undefined;
  // toFragment keeps the content of a relationship only for images, so these ids all belong to
  // images.
  const images = addressesOf(Object.values(fragment.source!.relationships).flatMap(({ content }) => content?.id ?? []));
  const leaves = copiedParagraphsOf(content).flatMap(({ leaves }) => leaves.map(({ node }) => node));
  const cropped = croppedAddresses(leaves.filter((node) => PictureKind.is(node)));
  const { from, to } = ranges[0]!;
  return {
    plainText: toPlainText(content),
    html: Promise.all([images, cropped]).then(([images, cropped]) => html({ ...images, ...cropped })),
    lmScrivo: images.then((images) => JSON.stringify({ ...fragment, images, withChanges })),
    png: from.node === to.node && PictureKind.is(from.node) ? pngOf(from.node) : undefined,
  };
}

/** Returns the copied picture as PNG, or `undefined` if it can't be drawn. */
function pngOf({ source, srcRect }: TreePictureNode): Promise<Blob> | undefined {
  if (!source || (source.type !== "image/png" && !findDecodedPicture(source))) return undefined;
  return toVisiblePng(source, srcRect).then((shown) => shown ?? source);
}

/**
 * Only cropped pictures get an entry, under a key that includes the crop, so merging never
 * replaces the whole image. A crop that can't be drawn has no entry, and its src becomes empty.
 */
async function croppedAddresses(pictures: readonly TreePictureNode[]): Promise<Record<string, string>> {
  const addresses: Record<string, string> = {};
  for (const picture of pictures) {
    const source = picture.srcRect && (await picture.fetchSource());
    const shown = source && (await toVisiblePng(source, picture.srcRect));
    if (shown) addresses[displayedImageKeyOf(picture)] = await addressOf(shown);
  }
  return addresses;
}

/** Replaces page numbers in a header or footer by that of the edited page. */
function fillInPageNumbers(content: readonly CopiedBlock[], { number, section }: PageLayout): void {
  for (const { leaves } of copiedParagraphsOf(content)) {
    for (const { node: field } of leaves) {
      if (!(field instanceof ComputedField) || field.isCached) continue;
      // The displayed text is a leaf of its own beside the field. If it wasn't copied, the index
      // is -1 and nothing changes.
      const at = leaves.findIndex(({ node }) => node === field.textNode);
      const shown = readFieldText(field, { number, section, count: undefined, showsCount: false });
      // Replaces the leaf by a copy with the new text, so the node in the document keeps its
      // value.
      if (at >= 0 && shown) leaves[at] = { ...leaves[at]!, text: shown.text };
    }
  }
}

async function addressesOf(assetIds: readonly string[]): Promise<Record<string, string>> {
  const images: Record<string, string> = {};
  // The set makes each image load once, even if it is used repeatedly. One failed download rejects
  // the promises of both HTML and JSON.
  const reads = [...new Set(assetIds)].map(async (id) => {
    await assetManager.ensureDownload(id);
    const source = assetManager.getAsset(id)?.source;
    if (source) images[id] = await addressOf(source);
  });
  await Promise.all(reads);
  return images;
}

async function addressOf(image: Blob): Promise<string> {
  return `data:${image.type};base64,${toBase64(new Uint8Array(await image.arrayBuffer()))}`;
}
