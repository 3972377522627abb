import { encodePackage, joinBytes, packageSnapshot, readPackage, writePackage } from "@zorvy/core-contracts";
import { type NamespaceContext, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { isPlainObject, toBase64, unwrap, VError } from "@zorvy/utils";
import type { Snapshot } from "./SnapshotStorage.ts";

/** The prefixes of the namespaces that only this document has. Without them its trees can't be written again. */
const NAMESPACES = "namespaces.json";

/** Reads a package file as plain JSON data, its pictures too. */
export async function toSnapshot(file: Uint8Array): Promise<Snapshot> {
  const transformer = new OoxmlTransformer();
  const embed = (bytes: Uint8Array) => ({ t_: "embedded" as const, contents: toBase64(bytes) });
  const main = unwrap(
    await readPackage(file, transformer, embed),
    ({ reason }) => new VError(`The file can't be read: ${reason}`),
  );
  return { "main.json": main, [NAMESPACES]: transformer.ctx };
}

/** Writes a snapshot as a package file. It is as sound as the snapshot: whoever opens it has to check it as any other file. */
export function toPackageFile({ "main.json": main, [NAMESPACES]: namespaces }: Snapshot): Uint8Array {
  if (!isPlainObject(main)) throw new VError("This is no snapshot of a document");
  const transformer = new OoxmlTransformer();
  if (isPlainObject(namespaces)) transformer.ctx = namespaces as NamespaceContext;
  const parts = encodePackage(packageSnapshot(Object.entries(main) as never), transformer);
  return joinBytes([...writePackage(parts, () => undefined)]);
}
