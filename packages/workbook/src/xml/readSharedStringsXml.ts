import type { OOJSON, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { StringList } from "../model/StringList.ts";
import type { SharedString } from "../model/sharedStrings.ts";
import { RichTextReader } from "./RichTextReader.ts";

/** Parses the part with the shared strings. They are omitted in its root. Throws for the same errors as `parseXML`. */
export function readSharedStringsXml(text: string, transformer: OoxmlTransformer): { root: OOJSON; items: StringList } {
  const items: SharedString[] = [];
  const reader = new RichTextReader();
  let depth = 0;
  const root = transformer.parseXMLWith(text, {
    parent: "s:sst",
    start(name, keys, _, count) {
      const isTaken = depth === 0 ? name === "s:si" : depth === 1 && reader.takes(name, keys, count);
      if (isTaken) depth++;
      return isTaken;
    },
    tree: (element) => reader.add(element),
    end(characters) {
      if (--depth === 0) items.push(reader.finish());
      else reader.setText(characters);
    },
  });
  return { root, items: StringList.of(items) };
}
