import { activeHeaderFooter } from "@zorvy/core";
import { assetManager } from "@zorvy/graphics";
import { type PageLayout, readFieldText } from "@zorvy/mapper";
import { toBase64 } from "@zorvy/utils";
import { ComputedField, PictureKind, type Range } from "@zorvy/zizove";
import { documentView } from "../../view/DocumentView.ts";
import { type CopiedBlock, contentIn, paragraphsOf } from "./contentIn.ts";
import { toFragment } from "./toFragment.ts";
import { toHtml } from "./toHtml.ts";
import { toPlainText } from "./toPlainText.ts";

/**
 * All forms of a copy of some ranges as they are now; nothing where they have no content. Each window has its own images, so
 * two of the forms wait for the bytes of these.
 */
export function exportClipboardContent(ranges: readonly Range[]) {
  const content = contentIn(ranges);
  if (!content.length) return undefined;
  const page = documentView.builder?.pages[activeHeaderFooter.page ?? -1];
  if (page) fillInPageNumbers(content, page);
  const [fragment, html] = [toFragment(content), toHtml(content)];
  const images = addressesOf(Object.values(fragment.source!.relationships).flatMap(({ content }) => content?.id ?? []));
  const { from, to } = ranges[0]!;
  const image = from.node === to.node && PictureKind.is(from.node) ? from.node.source : undefined;
  return {
    plainText: toPlainText(content),
    html: images.then(html),
    lmScrivo: images.then((images) => JSON.stringify({ ...fragment, images })),
    png: image?.type === "image/png" ? image : undefined,
  };
}

/** A number in a header or a footer is that of the page on which it is copied. */
function fillInPageNumbers(content: readonly CopiedBlock[], { number, section }: PageLayout): void {
  for (const { leaves } of paragraphsOf(content)) {
    for (const { node: field } of leaves) {
      if (!(field instanceof ComputedField) || field.isCached) continue;
      const at = leaves.findIndex(({ node }) => node === field.textNode);
      const shown = readFieldText(field, { number, section, count: undefined, showsCount: false });
      if (at >= 0 && shown) leaves[at] = { ...leaves[at]!, text: shown.text };
    }
  }
}

async function addressesOf(assetIds: readonly string[]): Promise<Record<string, string>> {
  const images: Record<string, string> = {};
  const reads = [...new Set(assetIds)].map(async (id) => {
    await assetManager.ensureDownload(id);
    const source = assetManager.getAsset(id)?.source;
    if (source) images[id] = `data:${source.type};base64,${toBase64(new Uint8Array(await source.arrayBuffer()))}`;
  });
  await Promise.all(reads);
  return images;
}
