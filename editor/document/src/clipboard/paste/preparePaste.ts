import { type ClipboardContent, onClipboardUse } from "@zorvy/editor-shared/clipboard";
import { readPictureFile, showPictureFailure } from "@zorvy/editor-shared/pictures";
import { commandManager } from "../../editing/CommandManager.ts";
import { trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { insertPictureFromAsset } from "../../pictures/insertion/insertPictureFromAsset.ts";
import { copySourceIdOf, type Fragment, withDescendants } from "../Fragment.ts";
import { htmlToFragment } from "../html/htmlToFragment.ts";
import { loadImages } from "./loadImages.ts";
import { type PasteOptions, pasteFragment, pasteText } from "./pasteFragment.ts";

/**
 * Selects the best clipboard format and loads what it needs. Returns a function that pastes it synchronously, or
 * `undefined`.
 */
export async function preparePaste(
  { lmScrivo, html, plainText, image, imageSize }: ClipboardContent,
  options?: PasteOptions,
): Promise<(() => unknown) | undefined> {
  const fragment: Fragment | undefined = lmScrivo ? JSON.parse(lmScrivo) : html ? htmlToFragment(html) : undefined;
  if (fragment) onClipboardUse.fire({ action: "read", content: {}, deserialized: fragment });
  const nodes = withDescendants(fragment?.blocks ?? []);
  // An image copied in a browser comes with HTML that contains only its address.
  const isOnlyImage = image && !lmScrivo && !nodes.some(({ value }) => value?.trim());
  if (fragment && !isOnlyImage && (lmScrivo || nodes.length > 1 || !plainText)) {
    const images = await loadImages(fragment);
    return () => pasteFragment(cutContentWithRevisions(fragment) ?? fragment, { ...options, images });
  }
  if (!image || (plainText && !html)) return plainText ? () => pasteText(plainText, options) : undefined;
  const { cx, cy } = nodes.find(({ drawing }) => drawing)?.drawing.extent ?? {};
  const size = imageSize ?? (cx && cy && { width: cx, height: cy });
  const picture = await readPictureFile({ blob: image, ...(size && { size }) });
  return () => (picture.ok ? insertPictureFromAsset(picture.payload) : showPictureFailure(picture.error));
}

/**
 * Returns the cut content with its revisions if it is from the same document, unless pasting will be tracked as a move.
 */
export function cutContentWithRevisions({ withChanges, source }: Fragment): Fragment | undefined {
  const isHome = source?.copySourceId === copySourceIdOf(commandManager.document);
  return isHome && !trackingSwitch.isTracking ? withChanges : undefined;
}
