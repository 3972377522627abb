import { decodePackage, type EncodedPackage, encodePackage, packageSnapshot } from "@zorvy/core-contracts";
import type { Snapshot } from "@zorvy/editor-shared/snapshots";
import { type NamespaceContext, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { isPlainObject, VError } from "@zorvy/utils";
import type { PackageParts } from "../../files/packageParts.ts";

/** The prefixes of the namespaces that only this document has. Without them its trees can't be written again. */
const NAMESPACES = "namespaces.json";

/** Makes plain JSON data of the parts of a package, of its pictures too. */
export async function toSnapshot(parts: PackageParts): Promise<Snapshot> {
  const transformer = new OoxmlTransformer();
  const unpacked: EncodedPackage = Object.create(null);
  for (const [path, part] of Object.entries(parts)) {
    unpacked[path] = part instanceof Uint8Array ? part : await inflate(part.data);
  }
  return { "main.json": await decodePackage(unpacked, transformer), [NAMESPACES]: transformer.ctx };
}

/** They are as sound as the snapshot: whoever opens a file of them has to check it as any other. */
export function toParts({ "main.json": main, [NAMESPACES]: namespaces }: Snapshot): PackageParts {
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
