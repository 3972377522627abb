import type { OOJSON, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { fromBase64, toBase64 } from "@zorvy/utils";

/** Stands for what a text box holds while the drawing is a tree. */
const KEPT = "keptMarkup";
const TEXT_BOX = /(<(\w+):textbox\b[^<>]*)(?<!\/)>(.*?)<\/\2:textbox>/gs;
const KEPT_TEXT_BOX = new RegExp(`(<v:textbox\\b[^<>]*?) ${KEPT}="([^"]*)"([^<>]*)/>`, "g");

/**
 * The tree of an old drawing. Its text boxes hold the markup of web pages, which is often no XML: then they keep it as
 * it is, and the shapes can still be read. Nothing where even that doesn't help.
 */
export function readVmlXml(text: string, transformer: OoxmlTransformer): OOJSON | undefined {
  const read = (xml: string) => {
    try {
      return transformer.parseXMLWith(xml);
    } catch {
      return undefined;
    }
  };
  const keep = (_: string, start: string, __: string, markup: string) =>
    `${start} ${KEPT}="${toBase64(new TextEncoder().encode(markup))}"/>`;
  return read(text) ?? read(text.replace(TEXT_BOX, keep));
}

/**
 * The reverse of `readVmlXml`, but as XML: tags that web pages leave open are closed, since not all programs do that.
 */
export function* writeVmlXml(root: OOJSON, transformer: OoxmlTransformer): Generator<Uint8Array, void> {
  const restore = (_: string, start: string, markup: string, rest: string) =>
    `${start}${rest}>${closeTags(new TextDecoder().decode(fromBase64(markup)))}</v:textbox>`;
  yield new TextEncoder().encode(transformer.parseOOJSON(root).replace(KEPT_TEXT_BOX, restore));
}

function closeTags(markup: string): string {
  return markup.replace(/<(br|hr|img)\b([^<>]*)(?<!\/)>/gi, "<$1$2/>").replaceAll("&nbsp;", "&#160;");
}
