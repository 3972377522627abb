import { namespaceByPrefix, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { joinBytes } from "../archive/joinBytes.ts";
import { encodePackage } from "../snapshot/encodePackage.ts";
import { type PackageSnapshot, packageSnapshot } from "../snapshot/PackageSnapshot.ts";
import { writePackage } from "../snapshot/writePackage.ts";

const declarations = [...namespaceByPrefix].map(([prefix, namespace]) => ` xmlns:${prefix}="${namespace}"`).join("");

/**
 * Creates a package of XML parts by their paths. The XML can use the fixed namespace prefixes without declaring them.
 */
export async function readParts(
  parts: Record<string, string>,
  transformer = new OoxmlTransformer(),
): Promise<PackageSnapshot> {
  const snapshot = packageSnapshot();
  for (const [path, text] of Object.entries(parts)) {
    snapshot[path] = await transformer.parseXML(text.trim().replace(/^<[^\s/>]+/, `$&${declarations}`));
  }
  return snapshot;
}

/** Creates a package file of XML parts and binary parts. */
export async function archiveOfParts(parts: Record<string, string | Uint8Array>): Promise<Uint8Array> {
  const transformer = new OoxmlTransformer();
  const texts = Object.entries(parts).filter((part): part is [string, string] => typeof part[1] === "string");
  const encoded = encodePackage(await readParts(Object.fromEntries(texts), transformer), transformer);
  return joinBytes([...writePackage({ ...parts, ...encoded } as typeof encoded, () => undefined)]);
}
