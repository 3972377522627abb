import { mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import {
  type AssetStub,
  encodePackage,
  FileStructure,
  isPackageStub,
  OriginalParts,
  PackagePartNotFoundError,
  type PackageSnapshot,
  readPackage,
  writePackage,
} from "@zorvy/core-contracts";
import { type OOJSON, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { dataDeserialize, dataSerialize, rootType } from "@zorvy/xsd-types";
import "@zorvy/xsd-types/spreadsheet";
import { difference } from "./difference.ts";

/**
 * Rewrites every package of a folder into another, each XML part through typed elements: packages FROM TO. Names the
 * packages that are refused, and the parts that mean something else afterwards.
 */
export default async function packages([from, to]: string[]): Promise<void> {
  if (!from || !to) throw new Error("usage: npm run corpus -- packages FROM TO");
  mkdirSync(to, { recursive: true });
  const names = readdirSync(from).filter((name) => /\.(docx|xlsx)$/i.test(name));
  let refused = 0;
  let changed = 0;
  for (const name of names) {
    const result = await rewritten(readFileSync(join(from, name)));
    if (typeof result === "string") {
      refused++;
      console.log(`refused  ${name}: ${result}`);
      continue;
    }
    writeFileSync(join(to, name), result.bytes);
    changed += result.changes.length;
    for (const change of result.changes) console.log(`changed  ${name} ${change}`);
  }
  console.log(`${names.length - refused} packages rewritten, ${changed} parts changed; ${refused} packages refused`);
}

/** The package as it is saved, with what its parts lost on the way; or why it can't be read. */
async function rewritten(bytes: Uint8Array): Promise<{ bytes: Uint8Array; changes: string[] } | string> {
  const transformer = new OoxmlTransformer();
  const assets: Uint8Array[] = [];
  const originals = new OriginalParts(transformer.ctx);
  const stubFor = (asset: Uint8Array): AssetStub => ({ t_: "asset", index: assets.push(asset) - 1 });
  const read = await readPackage(bytes, transformer, stubFor, { originals });
  if (!read.ok) return Object.values(read.error).join(", ");
  const structure = new FileStructure();
  try {
    structure.init(read.payload);
  } catch (error) {
    if (error instanceof PackagePartNotFoundError) return error.message;
    throw error;
  }
  const snapshot = structure.deserialize()["main.json"] as PackageSnapshot;
  const changes = retype(snapshot);
  const parts = await originals.restoreUnchanged(encodePackage(snapshot, transformer));
  const written = writePackage(parts, ({ index }) => assets[index!]);
  return { bytes: Buffer.concat([...written]), changes };
}

/** Takes every part with a known root through typed elements and back. */
function retype(snapshot: PackageSnapshot): string[] {
  const changes: string[] = [];
  for (const [path, value] of Object.entries(snapshot)) {
    const type = isPackageStub(value) ? undefined : rootType(value.t_);
    if (!type) continue;
    const source = value as OOJSON;
    const written = dataDeserialize(dataSerialize(source, type), type);
    const change = difference(source, written);
    if (change) changes.push(`${path}: ${change}`);
    snapshot[path] = written;
  }
  return changes;
}
