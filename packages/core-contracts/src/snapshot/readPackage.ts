import { decodeXmlText, MixedContentError, type OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { logger } from "@zorvy/signals";
import { err, ok, type Result } from "@zorvy/utils";
import { type ArchiveFailure, ArchiveReader } from "../archive/ArchiveReader.ts";
import { extensionOf, isXmlPart } from "../paths/paths.ts";
import type { OriginalParts } from "./OriginalParts.ts";
import { type AssetStub, type EmbeddedStub, type PackageSnapshot, packageSnapshot } from "./PackageSnapshot.ts";

export type PackageFailure =
  | ArchiveFailure
  /** An XML part that isn't well-formed. */
  | { reason: "damaged-xml"; path: string; error: unknown };

interface ReadPackageOptions {
  xmlExtensions?: ReadonlySet<string>;
  /** Receives the bytes of the XML parts, for a package that will be saved. */
  originals?: OriginalParts;
  /** May return other bytes for a part, which is then not inflated. */
  substitute?: (path: string, isXml: boolean) => Uint8Array | undefined;
}

/**
 * Reads a package file. Parts with an XML extension are converted to element trees with the prefixes of the
 * transformer. For other parts, `stubFor` receives the bytes and returns a stub. If an XML part is damaged, reading
 * fails; for other damaged parts, `stubFor` receives the readable rest.
 */
export async function readPackage(
  bytes: Uint8Array,
  transformer: OoxmlTransformer,
  stubFor: (bytes: Uint8Array, isDamaged: boolean) => AssetStub | EmbeddedStub | Promise<AssetStub | EmbeddedStub>,
  { xmlExtensions, originals, substitute }: ReadPackageOptions = {},
): Promise<Result<PackageSnapshot, PackageFailure>> {
  const opened = ArchiveReader.open(bytes);
  if (!opened.ok) return opened;
  const archive = opened.payload;
  const snapshot = packageSnapshot();
  for (const entry of archive.entries) {
    const { path } = entry;
    const isXml = isXmlPart(path, xmlExtensions);
    const substituted = substitute?.(path, isXml);
    const content = substituted ? ok(substituted) : archive.read(entry);
    if (!content.ok) {
      if (isXml || content.error.reason !== "damaged") return content;
      logger.warn("A part of the file is damaged", "transformator", { additional: { path } });
      const left = archive.readUnchecked(entry);
      snapshot[path] = await stubFor(left.ok ? left.payload : new Uint8Array(), true);
      continue;
    }
    if (isXml) {
      try {
        snapshot[path] = await transformer.parseXML(decodeXmlText(content.payload));
        originals?.keep(path, content.payload);
        continue;
      } catch (error) {
        // VML drawings are often not well-formed, and element trees can't contain text between elements, so these parts
        // stay unchanged.
        if (extensionOf(path) !== "vml" && !(error instanceof MixedContentError)) {
          return err({ reason: "damaged-xml", path, error });
        }
      }
    }
    snapshot[path] = await stubFor(content.payload, false);
  }
  return ok(snapshot);
}
