/*
 * Each byte array is tried as XML whatever its path, so embedded content that happens to parse
 * comes back as a tree, while asset stubs go into the new snapshot as they are.
 */
import { decodeXmlText, type OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { toBase64, VError } from "@zorvy/utils";
import type { EncodedPackage } from "./encodePackage.ts";
import { type PackageSnapshot, packageSnapshot } from "./PackageSnapshot.ts";

/** Reads the result of `encodePackage`. Parts that aren't XML are embedded as bytes, as they were before. */
export async function decodePackage(encoded: EncodedPackage, transformer: OoxmlTransformer): Promise<PackageSnapshot> {
  const snapshot = packageSnapshot();
  for (const [path, part] of Object.entries(encoded)) {
    if (!(part instanceof Uint8Array)) {
      if (part.t_ === "packed") throw new VError("The content of {path} is packed", { additional: { path } });
      snapshot[path] = part;
    } else {
      try {
        // The await has to stay inside the try, or a rejected parse would escape the fallback to
        // base64.
        snapshot[path] = await transformer.parseXML(decodeXmlText(part));
      } catch {
        snapshot[path] = { t_: "embedded", contents: toBase64(part) };
      }
    }
  }
  return snapshot;
}
