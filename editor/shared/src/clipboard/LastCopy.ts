import type { Size } from "@zorvy/graphics";
import { service } from "@zorvy/signals";
import { toBase64 } from "@zorvy/utils";
import { type PastedForms, pasteEvents } from "../input/PasteEvents.ts";

/** The formats of one copy on the clipboard. */
export interface ClipboardContent extends PastedForms {
  /** The editor's own format. It is only used if a window of this application has written exactly this content. */
  lmScrivo?: string;
  /** The displayed size of the image, whose file may have more pixels. */
  imageSize?: Size;
}

/** The formats of a copy as an editor provides them. Some are created asynchronously. */
export interface CopiedForms {
  plainText?: string;
  html?: Promise<string>;
  lmScrivo: Promise<string>;
  png?: Blob | Promise<Blob>;
  imageSize?: Size;
}

/**
 * The last copy of a window that may only write common formats to the clipboard. When the copy is pasted here, it gets
 * the editor's own format again. An id in the HTML identifies it.
 */
export class LastCopy {
  /** The id of the last copy that was written to the clipboard. */
  id = "";
  #forms: CopiedForms | undefined;

  /** Stores a copy after it was written to the clipboard, unless all its formats can be read from there. */
  remember(id: string, forms: CopiedForms): void {
    if (pasteEvents.mayRead) return;
    this.id = id;
    this.#forms = forms;
  }

  async read(): Promise<ClipboardContent> {
    const { plainText, html, lmScrivo, png, imageSize } = this.#forms!;
    return { plainText, html: await html, lmScrivo: await lmScrivo, image: await png, imageSize };
  }

  /**
   * Adds the editor's own format to pasted content if it is this copy. For the plain text shortcut browsers provide
   * only text, which is then compared instead of the id.
   */
  async complete(pasted: ClipboardContent, isPlain: boolean): Promise<ClipboardContent> {
    const forms = this.#forms;
    if (!forms || pasted.lmScrivo) return pasted;
    const { html, plainText } = pasted;
    const isSameText = !!plainText && withoutReturns(plainText) === withoutReturns(forms.plainText);
    const isOwn = html ? html.includes(this.id) : isSameText && (isPlain || !forms.html);
    return isOwn ? { ...pasted, lmScrivo: await forms.lmScrivo } : pasted;
  }
}

export const lastCopy = service(LastCopy);

/** Returns a copy with an id in its HTML. HTML is created for a picture that has none. */
export function withCopyId({ html, ...forms }: CopiedForms, id: string): CopiedForms {
  const unnamed = html ?? (forms.png && pictureHtml(forms.png, forms.imageSize));
  return { ...forms, html: unnamed?.then((text) => text.replace(/<body>\s*<\w+/, `$& data-copy="${id}"`)) };
}

async function pictureHtml(png: Blob | Promise<Blob>, size: Size | undefined): Promise<string> {
  const bytes = new Uint8Array(await (await png).arrayBuffer());
  const shown = size ? ` width="${size.width}" height="${size.height}"` : "";
  return `<html><body><img src="data:image/png;base64,${toBase64(bytes)}"${shown}></body></html>`;
}

/** Some systems change the line breaks of text on the clipboard. */
function withoutReturns(text = ""): string {
  return text.replaceAll("\r", "");
}
