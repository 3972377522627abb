import { toastStore } from "@zorvy/design-system/core";
import type { Size } from "@zorvy/graphics";
import { createMessages } from "@zorvy/i18n";
import { event, logger } from "@zorvy/signals";
import { keyValueStore, toBase64 } from "@zorvy/utils";
import { openDialog } from "../frame/openDialog.ts";
import { pasteEvents } from "../input/PasteEvents.ts";
import { lazyComponent } from "../rendering/lazyComponent.ts";
import { type ClipboardContent, type CopiedForms, lastCopy, withId } from "./LastCopy.ts";
import { mayCopy } from "./mayCopy.ts";
import { lacksPictures, takePicturesFromRtf } from "./takePicturesFromRtf.ts";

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

/** A copy or a paste that has worked, for developers. The forms of a copy may be on their way. */
export interface ClipboardUse {
  /** "read" follows a paste from which the editor has made something of its own, and has just that. */
  action: "copy" | "paste" | "read";
  content: { [Form in keyof ClipboardContent]: ClipboardContent[Form] | Promise<ClipboardContent[Form]> };
  deserialized?: unknown;
}

export const onClipboardUse = event<ClipboardUse>();

/** The browser leaves nothing in a picture's file but its pixels. */
const IMAGE_SIZE = "web application/x-zorvy-image-size";

const SEALS = "clipboard-seals";
/** How many copies back a clipboard's history can go. Older ones are pasted from their HTML. */
const SEAL_COUNT = 50;

const accessDialog = lazyComponent(() => import("./ClipboardAccessDialog.tsx"), "ClipboardAccessDialog");

/**
 * Returns what reads the clipboard when its turn comes. Call this at once: browsers may hand over what is there only
 * with the key that is being handled. `formatKey` names the editor whose own form is wanted, and `isPlain` says that of
 * other programs only the text is. Where the clipboard can't be read, the user is told and nothing is returned.
 */
export function clipboardReader(
  formatKey: string,
  { isPlain = false } = {},
): () => Promise<ClipboardContent | undefined> {
  const { current: pasted } = pasteEvents;
  const { id } = lastCopy;
  return async () => {
    // Only with the permission to read it a page gets the editor's own form.
    const forms = pasteEvents.mayRead ? undefined : await pasted;
    const found = forms ?? (await readClipboard(formatKey));
    if (!found) return undefined;
    // A copy that was on its way when the key was pressed has taken the place of what that brought.
    const isLate = forms && lastCopy.id !== id;
    const content = await (isLate ? lastCopy.read() : lastCopy.complete(found, isPlain && !!forms));
    const { rtf } = (lacksPictures(content.html) && (await pasted)) || {};
    if (rtf) content.html = takePicturesFromRtf(content.html!, rtf);
    onClipboardUse.fire({ action: "paste", content });
    return content;
  };
}

async function readClipboard(formatKey: string): Promise<ClipboardContent | undefined> {
  const content: ClipboardContent = {};
  let failure = "Clipboard API not supported";
  try {
    // Otherwise the browser takes out the style sheets, and with them the lists of word processors.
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
    // By keys it can be read even so.
    if (!pasteEvents.mayRead) void openDialog(accessDialog, {});
    else toastStore.create({ id: "clipboard-failed", feedback: "danger", title: t("unreadable") });
    return undefined;
  }
  // Any program and any web page can write our type. What goes into a file unchecked has to be our own.
  if (content.lmScrivo && !(await readSeals()).includes(await sealOf(content.lmScrivo))) delete content.lmScrivo;
  return content;
}

/**
 * Puts a copy on the clipboard. Call it at once, while the window has the focus: the forms may take their time. Returns
 * whether it has worked; the user is told where it hasn't.
 */
export async function writeClipboard(formatKey: string, copied: CopiedForms): Promise<boolean> {
  if (!mayCopy()) return false;
  const id = crypto.randomUUID();
  const isWhole = pasteEvents.mayRead;
  const forms = isWhole ? copied : withId(copied, id);
  const blobOf = async (text: string | Promise<string>, type: string) => new Blob([await text], { type });
  try {
    const item = new ClipboardItem({
      ...(forms.plainText !== undefined && { "text/plain": blobOf(forms.plainText, "text/plain") }),
      ...(forms.html && { "text/html": blobOf(forms.html, "text/html") }),
      // To write other types than the common ones, a page needs the same permission.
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
 * Puts texts on the clipboard at once and as they are. `writeClipboard` has the browser look through every element of
 * an HTML, which takes seconds for many cells. Returns whether it has worked: only right after a key or a click the
 * browser lets it. The HTML has the token by which the page knows its own copy.
 */
export function putOnClipboard({
  plainText,
  html,
  token,
}: {
  plainText: string;
  html: string;
  token: string;
}): boolean {
  if (!mayCopy()) return false;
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

/** Only `navigator.clipboard` sees such a type, so keys take that road as menus do. */
function ownType(formatKey: string): string {
  return `web application/x-zorvy-${formatKey}`;
}

/** Any program can have written it. */
function readSize(text: string): Size | undefined {
  const [width, height] = (text.match(/\d+(\.\d+)?/g) ?? []).map(Number);
  return width && height ? { width, height } : undefined;
}

/** Notes the digest of a text where all windows find it. */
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
