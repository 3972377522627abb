import { type PackageSnapshot, packageSnapshot } from "@zorvy/core-contracts";
import { namespaceByPrefix, OoxmlTransformer } from "@zorvy/ooxml-transformer";

const declarations = [...namespaceByPrefix].map(([prefix, namespace]) => ` xmlns:${prefix}="${namespace}"`).join("");

/** Makes a package of XML parts by their paths. They use the fixed prefixes of namespaces without declaring them. */
export async function readParts(parts: Record<string, string>): Promise<PackageSnapshot> {
  const transformer = new OoxmlTransformer();
  const snapshot = packageSnapshot();
  for (const [path, text] of Object.entries(parts)) {
    snapshot[path] = await transformer.parseXML(text.trim().replace(/^<[^\s/>]+/, `$&${declarations}`));
  }
  return snapshot;
}
