import type { OOJSON } from "@zorvy/ooxml-transformer";

/** A reference to the bytes of a part that isn't XML. They are in an asset store under `index`. */
export type AssetStub = {
  t_: "asset";
  index?: number;
  /** SHA-256 of the bytes in hexadecimal. */
  hash?: string;
  size?: number;
  /** The user who has added the asset while editing, if any: each user has a separate store. */
  userId?: number;
};

/** The bytes of a part in base64. */
export type EmbeddedStub = { t_: "embedded"; contents: string };

/** A reference to a part that is stored separately, under `name`. */
export type ExternalStub = { t_: "external"; name: string; size: number };

export type PackageValue = OOJSON | AssetStub | EmbeddedStub | ExternalStub;

/**
 * A package as plain data: the content of its entries by path. The trees may use namespaces that are only defined in
 * the context of the transformer that has read them, so both must be kept together. The trees must not be modified.
 */
export type PackageSnapshot = Record<string, PackageValue>;

/**
 * Creates a snapshot. It has no prototype, because its keys are paths from a file, which could be equal to inherited
 * members.
 */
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

/** Whether a value is a reference to stored content instead of an element tree. */
export function isPackageStub(value: PackageValue): value is AssetStub | EmbeddedStub | ExternalStub {
  return isAssetStub(value) || isEmbeddedStub(value) || isExternalStub(value);
}

/** Returns the id of a stub's asset in the asset manager. */
export function assetIdOfStub({ userId, index }: Pick<AssetStub, "userId" | "index">): string {
  return userId == null ? `${index}` : `${userId}:${index}`;
}

/** Returns the size of a value as JSON text: in characters in a renderer, in bytes elsewhere. */
export function serializedSizeOf(value: PackageValue | undefined): number {
  const text = value ? JSON.stringify(value) : "";
  return typeof window === "undefined" ? new TextEncoder().encode(text).length : text.length;
}
