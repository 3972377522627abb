import type { OOJSON } from "@zorvy/ooxml-transformer";

/** Stands for the bytes of a part that isn't XML; they lie in an asset store under `index`. */
export type AssetStub = {
  t_: "asset";
  index?: number;
  /** SHA-256 of the bytes, in hexadecimal digits. */
  hash?: string;
  size?: number;
  /** Whose store it is, for assets that were added while editing. */
  userId?: number;
};

/** Holds the bytes of a part itself, in base64. */
export type EmbeddedStub = { t_: "embedded"; contents: string };

/** Stands for a part whose value travels on its own, under `name`. */
export type ExternalStub = { t_: "external"; name: string; size: number };

export type PackageValue = OOJSON | AssetStub | EmbeddedStub | ExternalStub;

/**
 * A package as plain data: what each of its entries holds, by path. Trees in it can use namespaces that only the
 * context of the transformer that read them knows, so the two must travel together. Nobody changes a tree once it is in
 * here.
 */
export type PackageSnapshot = Record<string, PackageValue>;

/** Makes a snapshot. Its paths come from a file, so they must not meet the members that other objects inherit. */
export function packageSnapshot(entries: Iterable<readonly [string, PackageValue]> = []): PackageSnapshot {
  const snapshot: PackageSnapshot = Object.create(null);
  for (const [path, value] of entries) snapshot[path] = value;
  return snapshot;
}

export function isAssetStub(value: PackageValue): value is AssetStub {
  return value.t_ === "asset";
}

export function isEmbeddedStub(value: PackageValue): value is EmbeddedStub {
  return value.t_ === "embedded";
}

export function isExternalStub(value: PackageValue): value is ExternalStub {
  return value.t_ === "external";
}

/** Whether a value stands for content that lies elsewhere, and is no element tree. */
export function isPackageStub(value: PackageValue): value is AssetStub | EmbeddedStub | ExternalStub {
  return isAssetStub(value) || isEmbeddedStub(value) || isExternalStub(value);
}

/** The id under which an asset manager knows the asset of a stub. */
export function assetIdOfStub({ userId, index }: Pick<AssetStub, "userId" | "index">): string {
  return userId == null ? `${index}` : `${userId}:${index}`;
}

/**
 * The size that stands for a value kept elsewhere: that of its JSON text, in letters in a page and in bytes elsewhere.
 */
export function serializedSizeOf(value: PackageValue | undefined): number {
  const text = value ? JSON.stringify(value) : "";
  return typeof window === "undefined" ? new TextEncoder().encode(text).length : text.length;
}
