import type { OOJSON, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { fromBase64, toBase64 } from "@zorvy/utils";

/** The attribute that contains the markup of a text box while the drawing is a tree. */
const KEPT = "keptMarkup";
const TEXT_BOX = /(<(\w+):textbox\b[^<>]*)(?<!\/)>(.*?)<\/\2:textbox>/gs;
const KEPT_TEXT_BOX = new RegExp(`(<v:textbox\\b[^<>]*?) ${KEPT}="([^"]*)"([^<>]*)/>`, "g");

/**
 * Parses an old drawing. Its text boxes contain HTML, which is often invalid XML. In that case, their markup is kept as
 * it is, so that the shapes can still be read. Returns `undefined` if the rest is invalid, too.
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

/** The reverse of `readVmlXml`. Unclosed HTML tags in text boxes are closed, because not all programs accept them. */
export function* writeVmlXml(root: OOJSON, transformer: OoxmlTransformer): Generator<Uint8Array, void> {
  const restore = (_: string, start: string, markup: string, rest: string) =>
    `${start}${rest}>${closeTags(new TextDecoder().decode(fromBase64(markup)))}</v:textbox>`;
  yield new TextEncoder().encode(transformer.parseOOJSON(root).replace(KEPT_TEXT_BOX, restore));
}

function closeTags(markup: string): string {
  return markup.replace(/<(br|hr|img)\b([^<>]*)(?<!\/)>/gi, "<$1$2/>").replaceAll("&nbsp;", "&#160;");
}
