import { inflateRawSync } from "node:zlib";
import { type AssetStub, type EncodedPackage, type PackedPart, resolveRelationshipTarget } from "@zorvy/core-contracts";
import type { SaveInput } from "@zorvy/desktop-ipc";
import { decodeXmlText } from "@zorvy/ooxml-transformer";
import { escapeXml } from "@zorvy/utils";

type Content = Uint8Array | PackedPart;

/**
 * The extended properties that describe the contents. They aren't updated on saving, so they are removed instead of
 * remaining wrong.
 */
const OUTDATED =
  /<((?:\w+:)?(?:Pages|Words|Characters|CharactersWithSpaces|Lines|Paragraphs|HeadingPairs|TitlesOfParts))(?:\s[^>]*)?(?:\/>|>[\s\S]*?<\/\1\s*>)/g;

/**
 * Returns the package with current properties: the time of the save and, if known, the author. Outdated properties are
 * removed. A new document has no creation time yet, so it gets the time of its first save.
 */
export function updateProperties(
  parts: EncodedPackage,
  bytesOf: (stub: AssetStub) => Content | undefined,
  { author = "", firstSavedAt }: Pick<SaveInput, "author" | "firstSavedAt">,
): EncodedPackage {
  const read = (path: string) => {
    const part = parts[path];
    const content = part && !(part instanceof Uint8Array) && part.t_ === "asset" ? bytesOf(part) : (part as Content);
    return content && decodeXmlText(unpack(content));
  };
  const change = (kind: string, edit: (text: string) => string): EncodedPackage => {
    const path = findProperties(read("_rels/.rels"), kind);
    const text = path && read(path);
    if (!text) return {};
    const changed = edit(text).replace(/^(<\?xml[^>]*?\sencoding=)(["'])[^"']*\2/, "$1$2UTF-8$2");
    return { [path]: new TextEncoder().encode(changed) };
  };
  return {
    ...parts,
    ...change("core-properties", (text) => stampCore(text, author, firstSavedAt)),
    ...change("extended-properties", (text) => text.replace(OUTDATED, "")),
  };
}

function stampCore(text: string, author: string, firstSavedAt: number | undefined): string {
  const now = Date.now();
  let isNew = false;
  let stamped = setText(text, "created", (created) => {
    isNew = !created;
    return created || formatTime(firstSavedAt ?? now);
  });
  stamped = setText(stamped, "modified", () => formatTime(now));
  // The name of the previous user must not remain, even if the current one is unknown.
  stamped = setText(stamped, "lastModifiedBy", () => escapeXml(author));
  if (isNew) stamped = setText(stamped, "creator", (creator) => creator || escapeXml(author));
  return stamped;
}

/** In seconds, as other programs write it. */
function formatTime(time: number): string {
  return `${new Date(time).toISOString().slice(0, 19)}Z`;
}

function unpack(content: Content): Uint8Array {
  if (content instanceof Uint8Array) return content;
  const data = Buffer.concat(content.data);
  return content.method ? inflateRawSync(data) : data;
}

/** Returns the path of the part with the "core-properties" or the "extended-properties". */
function findProperties(relationships = "", kind: string): string | undefined {
  const element = new RegExp(`<[^>]*\\sType=["'][^"']*/${kind}["'][^>]*>`).exec(relationships)?.[0];
  const target = element && /\sTarget=["']([^"']*)["']/.exec(element)?.[1];
  return target && resolveRelationshipTarget(target, "");
}

/** Replaces the text of the first element with this name, if there is one. */
function setText(xml: string, name: string, change: (text: string) => string): string {
  const element = new RegExp(`<((?:[\\w.-]+:)?${name})(\\s[^>]*?)?(?:/>|>([^<]*)</\\1\\s*>)`);
  return xml.replace(
    element,
    (_, tag: string, attributes = "", text = "") => `<${tag}${attributes}>${change(text.trim())}</${tag}>`,
  );
}
