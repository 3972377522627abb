import { decodePackage, type EncodedPackage, encodePackage, packageSnapshot } from "@zorvy/core-contracts";
import type { Snapshot } from "@zorvy/editor-shared/snapshots";
import { type NamespaceContext, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { isPlainObject, VError } from "@zorvy/utils";
import type { PackageParts } from "../../files/packageParts.ts";

/** The prefixes of this document's own namespaces, which are necessary to write its XML. */
const NAMESPACES = "namespaces.json";

/** Converts the parts of a package, including pictures, to JSON data. */
export async function partsToSnapshot(parts: PackageParts): Promise<Snapshot> {
  const transformer = new OoxmlTransformer();
  const unpacked: EncodedPackage = Object.create(null);
  for (const [path, part] of Object.entries(parts)) {
    unpacked[path] = part instanceof Uint8Array ? part : await inflate(part.data);
  }
  return { "main.json": await decodePackage(unpacked, transformer), [NAMESPACES]: transformer.ctx };
}

/**
 * Converts a snapshot to the parts of a package. The parts aren't validated; that happens when the package is opened.
 */
export function snapshotToParts({ "main.json": main, [NAMESPACES]: namespaces }: Snapshot): PackageParts {
  if (!isPlainObject(main)) throw new VError("This is no snapshot of a document");
  const transformer = new OoxmlTransformer();
  if (isPlainObject(namespaces)) transformer.ctx = namespaces as NamespaceContext;
  return encodePackage(packageSnapshot(Object.entries(main) as never), transformer) as PackageParts;
}

async function inflate(data: Uint8Array[]): Promise<Uint8Array> {
  const stream = new Blob(data as Uint8Array<ArrayBuffer>[])
    .stream()
    .pipeThrough(new DecompressionStream("deflate-raw"));
  return new Uint8Array(await new Response(stream).arrayBuffer());
}
