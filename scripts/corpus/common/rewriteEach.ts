import { createHash } from "node:crypto";
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import {
  type AssetStub,
  encodePackage,
  OriginalParts,
  PackagePartNotFoundError,
  type PackageSnapshot,
  readPackage,
  writePackage,
} from "@zorvy/core-contracts";
import { OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { err, ok, type Result } from "@zorvy/utils";

/** Returns the package to save, and the changes in its parts. */
type Rewrite = (source: PackageSnapshot, name: string) => Rewritten | Promise<Rewritten>;

interface Rewritten {
  readonly snapshot: PackageSnapshot;
  readonly changes: string[];
}

/** Rewrites the matching files of a folder to another one. Reports files that can't be read, and changed parts. */
export async function rewriteEach(from: string, to: string, wanted: RegExp, rewrite: Rewrite): Promise<void> {
  mkdirSync(to, { recursive: true });
  const names = readdirSync(from).filter((name) => wanted.test(name));
  let refused = 0;
  let changed = 0;
  for (const name of names) {
    const result = await rewritten(readFileSync(join(from, name)), (source) => rewrite(source, name));
    if (!result.ok) {
      refused++;
      console.log(`refused  ${name}: ${result.error}`);
      continue;
    }
    const { bytes, changes } = result.payload;
    writeFileSync(join(to, name), bytes);
    changed += changes.length;
    for (const change of changes) console.log(`changed  ${name} ${change}`);
  }
  console.log(`${names.length - refused} files saved, ${changed} parts changed; ${refused} files refused`);
}

async function rewritten(
  bytes: Uint8Array,
  rewrite: (source: PackageSnapshot) => ReturnType<Rewrite>,
): Promise<Result<{ bytes: Uint8Array; changes: string[] }, string>> {
  const transformer = new OoxmlTransformer();
  const assets: Uint8Array[] = [];
  const originals = new OriginalParts(transformer.ctx);
  const stubFor = (asset: Uint8Array): AssetStub => ({
    t_: "asset",
    index: assets.push(asset) - 1,
    hash: createHash("sha256").update(asset).digest("hex"),
  });
  const read = await readPackage(bytes, transformer, stubFor, { originals });
  if (!read.ok) return err(Object.values(read.error).join(", "));
  try {
    const { snapshot, changes } = await rewrite(read.payload);
    const parts = await originals.restoreUnchanged(encodePackage(snapshot, transformer));
    const written = writePackage(parts, ({ index }) => assets[index!]);
    return ok({ bytes: Buffer.concat([...written]), changes });
  } catch (error) {
    if (error instanceof PackagePartNotFoundError) return err(error.message);
    throw error;
  }
}
