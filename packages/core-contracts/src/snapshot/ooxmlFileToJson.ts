import { OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { toBase64, unwrap, VError } from "@zorvy/utils";
import type { PackageSnapshot } from "./PackageSnapshot.ts";
import { type PackageFailure, readPackage } from "./readPackage.ts";

const xmlEntryExtensions: ReadonlySet<string> = new Set(["xml", "rels"]);

/** Shared by all packages of this renderer, so that different unknown namespaces never get the same prefix. */
let transformer: OoxmlTransformer | undefined;

export interface PackageReadingOptions {
  /** Whether the result contains the bytes of pictures and other assets in base64, or only stubs for them. */
  embedAssets?: boolean;
}

/** Reads a package file without a conversion worker. The bytes of assets aren't stored. */
export async function readOoxmlPackage(
  data: Uint8Array,
  xmlExtensions = xmlEntryExtensions,
  { embedAssets = false }: PackageReadingOptions = {},
): Promise<{ "main.json": PackageSnapshot }> {
  transformer ??= new OoxmlTransformer();
  const stubFor = (bytes: Uint8Array) =>
    embedAssets ? { t_: "embedded" as const, contents: toBase64(bytes) } : { t_: "asset" as const };
  return { "main.json": unwrap(await readPackage(data, transformer, stubFor, { xmlExtensions }), errorOf) };
}

/** Like `readOoxmlPackage`, but returns JSON text. */
export async function ooxmlFileToJson(data: Uint8Array, options?: PackageReadingOptions): Promise<string> {
  return JSON.stringify(await readOoxmlPackage(data, xmlEntryExtensions, options));
}

function errorOf(failure: PackageFailure): unknown {
  if (failure.reason === "damaged-xml") return failure.error;
  const isPath = failure.reason === "unsafe-path";
  return new VError(isPath ? "Invalid file path in archive" : "Unable to read the archive", { additional: failure });
}
