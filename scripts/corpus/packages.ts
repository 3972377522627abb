import { FileStructure, isPackageStub, type PackageSnapshot } from "@zorvy/core-contracts";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { dataDeserialize, dataSerialize, rootType } from "@zorvy/xsd-types";
import "@zorvy/xsd-types/spreadsheet";
import { difference, documentSpelling } from "./common/difference.ts";
import { rewriteEach } from "./common/rewriteEach.ts";

/**
 * Rewrites every package of a folder to another folder, with each XML part converted to typed elements and back:
 * packages FROM TO. Reports packages that can't be read, and parts whose meaning has changed.
 */
export default async function rewritePackages([from, to]: string[]): Promise<void> {
  if (!from || !to) throw new Error("usage: npm run corpus -- packages FROM TO");
  await rewriteEach(from, to, /\.(docx|xlsx)$/i, (source) => {
    const structure = new FileStructure();
    structure.init(source);
    const snapshot = structure.deserialize()["main.json"] as PackageSnapshot;
    return { snapshot, changes: retype(snapshot) };
  });
}

/** Converts every part with a known root element to typed elements and back. */
function retype(snapshot: PackageSnapshot): string[] {
  const changes: string[] = [];
  for (const [path, value] of Object.entries(snapshot)) {
    const type = isPackageStub(value) ? undefined : rootType(value.t_);
    if (!type) continue;
    const source = value as OOJSON;
    const written = dataDeserialize(dataSerialize(source, type), type);
    const change = difference(source, written, documentSpelling);
    if (change) changes.push(`${path}: ${change}`);
    snapshot[path] = written;
  }
  return changes;
}
