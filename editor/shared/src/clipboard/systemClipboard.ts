import { toastStore } from "@zorvy/design-system/core";
import type { Size } from "@zorvy/graphics";
import { createMessages } from "@zorvy/i18n";
import { event, logger } from "@zorvy/signals";
import { keyValueStore, toBase64 } from "@zorvy/utils";
import { openDialog } from "../frame/openDialog.ts";
import { pasteEvents } from "../input/PasteEvents.ts";
import { lazyComponent } from "../rendering/lazyComponent.ts";
import { ensureCopyAllowed } from "./ensureCopyAllowed.ts";
import { type ClipboardContent, type CopiedForms, lastCopy, withCopyId } from "./LastCopy.ts";
import { refersToLocalPictures, takePicturesFromRtf } from "./takePicturesFromRtf.ts";

const { t } = createMessages({
  unreadable: {
    ru: "Не удалось прочитать буфер обмена",
    en: "Couldn’t read the clipboard",
    tr: "Pano okunamadı",
    kk: "Алмасу буферін оқу мүмкін болмады",
  },
  unwritable: {
    ru: "Не удалось скопировать в буфер обмена",
    en: "Couldn’t copy to the clipboard",
    tr: "Panoya kopyalanamadı",
    kk: "Алмасу буферіне көшіру мүмкін болмады",
  },
});

/** A successful copy or paste, for developer tools. The formats of a copy may still be pending. */
export interface ClipboardUse {
  /** "read" follows a paste, with the content that the editor has created from it. */
  action: "copy" | "paste" | "read";
  content: { [Form in keyof ClipboardContent]: ClipboardContent[Form] | Promise<ClipboardContent[Form]> };
  deserialized?: unknown;
}

export const onClipboardUse = event<ClipboardUse>();

/** The size of a picture has its own type, because browsers remove all metadata from picture files. */
const IMAGE_SIZE = "web application/x-zorvy-image-size";

const SEALS = "clipboard-seals";
/** The number of copies whose digests are stored. An older one from the clipboard history is pasted from its HTML. */
const SEAL_COUNT = 50;

const accessDialog = lazyComponent(() => import("./ClipboardAccessDialog.tsx"), "ClipboardAccessDialog");

/**
 * Returns a function that reads the clipboard later. Must be called synchronously in the key event, because some
 * browsers provide the content only then. `formatKey` is the editor whose own format is read. With `isPlain`, only text
 * is read from other programs. If the clipboard can't be read, the user sees the reason and the result is `undefined`.
 */
export function prepareClipboardRead(
  formatKey: string,
  { isPlain = false } = {},
): () => Promise<ClipboardContent | undefined> {
  const { current: pasted } = pasteEvents;
  const { id } = lastCopy;
  return async () => {
    // The editor's own format can only be read with permission for the clipboard.
    const forms = pasteEvents.mayRead ? undefined : await pasted;
    const found = forms ?? (await readClipboard(formatKey));
    if (!found) return undefined;
    // A copy that was still being written when the key was pressed has replaced the content of the key event.
    const isLate = forms && lastCopy.id !== id;
    const content = await (isLate ? lastCopy.read() : lastCopy.complete(found, isPlain && !!forms));
    const { rtf } = (refersToLocalPictures(content.html) && (await pasted)) || {};
    if (rtf) content.html = takePicturesFromRtf(content.html!, rtf);
    onClipboardUse.fire({ action: "paste", content });
    return content;
  };
}

async function readClipboard(formatKey: string): Promise<ClipboardContent | undefined> {
  const content: ClipboardContent = {};
  let failure = "Clipboard API not supported";
  try {
    // `unsanitized` keeps the style sheets, which define the lists in text copied from word processors.
    const items = await (navigator.clipboard as UnsanitizedClipboard).read({ unsanitized: ["text/html"] });
    failure = "ClipboardItem API not supported";
    const members = { "text/plain": "plainText", "text/html": "html", [ownType(formatKey)]: "lmScrivo" } as const;
    const reads = items.flatMap((item) =>
      item.types.map(async (type) => {
        if (type.startsWith("image/")) content.image = await item.getType(type);
        else if (type === IMAGE_SIZE) content.imageSize = readSize(await (await item.getType(type)).text());
        else if (members[type]) content[members[type]] = await (await item.getType(type)).text();
      }),
    );
    await Promise.all(reads);
  } catch (error) {
    logger.warn(failure, "common", { error });
    // Without permission, shortcuts still work.
    if (!pasteEvents.mayRead) void openDialog(accessDialog, {});
    else toastStore.create({ id: "clipboard-failed", feedback: "danger", title: t("unreadable") });
    return undefined;
  }
  // Any program and any web page can write this type. Only content that this application has written may get into a
  // file unchecked.
  if (content.lmScrivo && !(await readSeals()).includes(await sealOf(content.lmScrivo))) delete content.lmScrivo;
  return content;
}

/**
 * Writes a copy to the clipboard. Must be called synchronously, while the window has the focus; the formats can be
 * promises. Returns whether that succeeded; if not, the user sees a notice.
 */
export async function writeClipboard(formatKey: string, copied: CopiedForms): Promise<boolean> {
  if (!ensureCopyAllowed()) return false;
  const id = crypto.randomUUID();
  const isWhole = pasteEvents.mayRead;
  const forms = isWhole ? copied : withCopyId(copied, id);
  const blobOf = async (text: string | Promise<string>, type: string) => new Blob([await text], { type });
  try {
    const item = new ClipboardItem({
      ...(forms.plainText !== undefined && { "text/plain": blobOf(forms.plainText, "text/plain") }),
      ...(forms.html && { "text/html": blobOf(forms.html, "text/html") }),
      // Writing other types than the common ones needs the same permission as reading.
      ...(isWhole && { [ownType(formatKey)]: blobOf(forms.lmScrivo.then(seal), ownType(formatKey)) }),
      ...(forms.png && { "image/png": forms.png }),
      ...(isWhole && forms.imageSize && { [IMAGE_SIZE]: blobOf(JSON.stringify(forms.imageSize), IMAGE_SIZE) }),
    });
    await navigator.clipboard.write([item]);
    lastCopy.remember(id, forms);
    onClipboardUse.fire({ action: "copy", content: { ...forms, image: forms.png } });
    return true;
  } catch (error) {
    logger.warn("The clipboard can't be written", "common", { error });
    toastStore.create({ id: "clipboard-failed", feedback: "danger", title: t("unwritable") });
    return false;
  }
}

/**
 * Writes text to the clipboard synchronously and unchanged. With `writeClipboard`, the browser sanitizes every element
 * of the HTML, which takes seconds for many cells. Returns whether that succeeded: browsers allow it only right after a
 * key or a click. The HTML must contain `token`, which identifies the copy.
 */
export function writeClipboardSync({
  plainText,
  html,
  token,
}: {
  plainText: string;
  html: string;
  token: string;
}): boolean {
  if (!ensureCopyAllowed()) return false;
  const put = (event: ClipboardEvent) => {
    event.preventDefault();
    event.stopImmediatePropagation();
    event.clipboardData!.setData("text/plain", plainText);
    event.clipboardData!.setData("text/html", html);
  };
  window.addEventListener("copy", put, { capture: true });
  const isPut = document.execCommand("copy");
  window.removeEventListener("copy", put, { capture: true });
  if (!isPut) return false;
  lastCopy.remember(token, { plainText, html: Promise.resolve(html), lmScrivo: Promise.resolve(token) });
  onClipboardUse.fire({ action: "copy", content: { plainText, html } });
  return true;
}

interface UnsanitizedClipboard {
  read(options: { unsanitized: string[] }): Promise<ClipboardItems>;
}

/** The type is only accessible through `navigator.clipboard`, so shortcuts use that as well as menus. */
function ownType(formatKey: string): string {
  return `web application/x-zorvy-${formatKey}`;
}

/** The text isn't trusted, because any program can have written it. */
function readSize(text: string): Size | undefined {
  const [width, height] = (text.match(/\d+(\.\d+)?/g) ?? []).map(Number);
  return width && height ? { width, height } : undefined;
}

/** Stores the digest of a text, so that all windows recognize it. */
async function seal(text: string): Promise<string> {
  const digest = await sealOf(text);
  await keyValueStore.setItem(SEALS, [digest, ...(await readSeals())].slice(0, SEAL_COUNT));
  return text;
}

async function readSeals(): Promise<string[]> {
  return (await keyValueStore.getItem<string[]>(SEALS).catch(() => undefined)) ?? [];
}

async function sealOf(text: string): Promise<string> {
  return toBase64(new Uint8Array(await crypto.subtle.digest("SHA-256", new TextEncoder().encode(text))));
}
