import type { Size } from "@zorvy/graphics";
import { service } from "@zorvy/signals";
import { toBase64 } from "@zorvy/utils";
import { type PastedForms, pasteEvents } from "../input/PasteEvents.ts";

/** The forms of one copy. */
export interface ClipboardContent extends PastedForms {
  /** The editor's own form. It is only read where it is exactly what a window of this application has written. */
  lmScrivo?: string;
  /** How large the image is shown where it comes from. Its file may have more pixels. */
  imageSize?: Size;
}

/** The forms of a copy as an editor hands them over. Some take their time. */
export interface CopiedForms {
  plainText?: string;
  html?: Promise<string>;
  lmScrivo: Promise<string>;
  png?: Blob | Promise<Blob>;
  imageSize?: Size;
}

/**
 * The last copy of a page that may write only the common forms to the clipboard. What is pasted there gets the editor's
 * own form back here: an id in the HTML tells that it's the same copy.
 */
export class LastCopy {
  /** Of the copy that has got to the clipboard last. */
  id = "";
  #forms: CopiedForms | undefined;

  /** A copy has got to the clipboard. Where all its forms can be read there, it isn't kept here. */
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
   * Adds the editor's own form to what is pasted, if that is this copy. By the key for a plain text browsers hand over
   * nothing else, so the text has to do then.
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

/** Returns a copy with an id in its HTML. A picture alone gets an HTML for that. */
export function withId({ html, ...forms }: CopiedForms, id: string): CopiedForms {
  const unnamed = html ?? (forms.png && pictureHtml(forms.png, forms.imageSize));
  return { ...forms, html: unnamed?.then((text) => text.replace(/<body>\s*<\w+/, `$& data-copy="${id}"`)) };
}

async function pictureHtml(png: Blob | Promise<Blob>, size: Size | undefined): Promise<string> {
  const bytes = new Uint8Array(await (await png).arrayBuffer());
  const shown = size ? ` width="${size.width}" height="${size.height}"` : "";
  return `<html><body><img src="data:image/png;base64,${toBase64(bytes)}"${shown}></body></html>`;
}

/** The clipboard of some systems has line breaks of its own. */
function withoutReturns(text = ""): string {
  return text.replaceAll("\r", "");
}
