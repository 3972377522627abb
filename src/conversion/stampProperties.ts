import { inflateRawSync } from "node:zlib";
import { type AssetStub, type EncodedPackage, type PackedPart, resolveRelationshipTarget } from "@zorvy/core-contracts";
import type { SaveInput } from "@zorvy/desktop-ipc";
import { decodeXmlText } from "@zorvy/ooxml-transformer";
import { escapeXml } from "@zorvy/utils";

type Content = Uint8Array | PackedPart;

/**
 * Returns the package with properties that tell when it was saved, and by whom if that is known. A new document has no
 * time of its creation yet, and gets that of its first save.
 */
export function stampProperties(
  parts: EncodedPackage,
  bytesOf: (stub: AssetStub) => Content | undefined,
  { author = "", firstSavedAt }: Pick<SaveInput, "author" | "firstSavedAt">,
): EncodedPackage {
  const read = (path: string) => {
    const part = parts[path];
    const content = part && !(part instanceof Uint8Array) && part.t_ === "asset" ? bytesOf(part) : (part as Content);
    return content && decodeXmlText(unpack(content));
  };
  const path = findProperties(read("_rels/.rels"));
  const text = path && read(path);
  if (!text) return parts;

  const now = Date.now();
  let isNew = false;
  let stamped = setText(text, "created", (created) => {
    isNew = !created;
    return created || formatTime(firstSavedAt ?? now);
  });
  stamped = setText(stamped, "modified", () => formatTime(now));
  // Whoever saved it before didn't do so now.
  stamped = setText(stamped, "lastModifiedBy", () => escapeXml(author));
  if (isNew) stamped = setText(stamped, "creator", (creator) => creator || escapeXml(author));
  stamped = stamped.replace(/^(<\?xml[^>]*?\sencoding=)(["'])[^"']*\2/, "$1$2UTF-8$2");
  return { ...parts, [path]: new TextEncoder().encode(stamped) };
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

/** The path of the part with the properties that all kinds of packages have. */
function findProperties(relationships = ""): string | undefined {
  const element = /<[^>]*\sType=["'][^"']*\/metadata\/core-properties["'][^>]*>/.exec(relationships)?.[0];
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
