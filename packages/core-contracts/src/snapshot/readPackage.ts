import { decodeXmlText, MixedContentError, type OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { logger } from "@zorvy/signals";
import { err, ok, type Result } from "@zorvy/utils";
import { type ArchiveFailure, ArchiveReader } from "../archive/ArchiveReader.ts";
import { extensionOf, isXmlPart } from "../paths/paths.ts";
import type { OriginalParts } from "./OriginalParts.ts";
import { type AssetStub, type EmbeddedStub, type PackageSnapshot, packageSnapshot } from "./PackageSnapshot.ts";

export type PackageFailure =
  | ArchiveFailure
  /** An XML part that no program could read. */
  | { reason: "damaged-xml"; path: string; error: unknown };

interface ReadPackageOptions {
  xmlExtensions?: ReadonlySet<string>;
  /** Gets the bytes of the parts that become trees, for a package that is going to be saved. */
  originals?: OriginalParts;
  /** May return bytes to take in place of a part's own, which then aren't unpacked. */
  substitute?: (path: string, isXml: boolean) => Uint8Array | undefined;
}

/**
 * Reads a package file. Parts with the extension of XML become element trees with the prefixes of the transformer; for
 * the bytes of any other part, `stubFor` returns what stands for it. Damaged XML fails the whole package; of another
 * damaged part, `stubFor` gets what is left.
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
        // Old drawings are often not quite XML, and text between elements fits no tree: such parts stay as they are.
        if (extensionOf(path) !== "vml" && !(error instanceof MixedContentError)) {
          return err({ reason: "damaged-xml", path, error });
        }
      }
    }
    snapshot[path] = await stubFor(content.payload, false);
  }
  return ok(snapshot);
}
