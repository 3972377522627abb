import { isCanonicalVersion, VError } from "@zorvy/utils";

/** The role of a signing key: for channel manifests or for release manifests. */
export type TrustRole = "channel" | "release";

/** The keys that the updater trusts. */
export interface TrustRoot {
  /** Ed25519 keys in PEM format, by their ids. */
  keys: Readonly<Record<string, { publicKey: string }>>;
  /** The keys that may sign for a role. At least `threshold` of them must have signed. */
  roles: Readonly<Record<TrustRole, { keyIds: readonly string[]; threshold: number }>>;
}

/** The update server, and the keys that must have signed its manifests. */
export interface UpdaterConfig {
  identity: { product: string; edition: string; version: string };
  allowedChannels: readonly string[];
  /** The origin of the update manifests. */
  updateOrigin: string;
  /** The origins of downloads: `updateOrigin` first, then others. "https://*.example.org" allows all its subdomains. */
  allowedUpdateOrigins: readonly string[];
  root: TrustRoot;
}

/** Throws if the configuration would trust unsafe origins or keys, or none. */
export function validateUpdaterConfig(config: UpdaterConfig): void {
  const { identity, allowedChannels, updateOrigin, allowedUpdateOrigins, root } = config;
  if (!isCanonicalVersion(identity.version)) {
    fail("Desktop updater version must use major.minor.build format", { version: identity.version });
  }
  if (!allowedChannels.length) {
    fail("Desktop updater has no channel allowlist for its edition", { edition: identity.edition });
  }
  validateOrigin(updateOrigin);
  if (!allowedUpdateOrigins.length) fail("Desktop updater has no download origin allowlist");
  for (const origin of allowedUpdateOrigins) {
    if (origin.includes("*")) validateWildcard(origin);
    else validateOrigin(origin);
  }
  if (hasDuplicates(allowedUpdateOrigins)) fail("Desktop updater download origin allowlist contains duplicates");
  if (allowedUpdateOrigins[0] !== updateOrigin) {
    fail("Desktop updater canonical origin must be the first download origin rule");
  }
  for (const [role, { keyIds, threshold }] of Object.entries(root.roles)) {
    if (!Number.isSafeInteger(threshold) || threshold < 1) {
      fail("Desktop updater role threshold must be a positive integer", { role, threshold });
    }
    if (hasDuplicates(keyIds)) fail("Desktop updater role lists the same key twice", { role, keyIds });
    const unknown = keyIds.filter((id) => !Object.hasOwn(root.keys, id));
    if (unknown.length) {
      fail("Desktop updater role names keys that are not in the embedded keyring", { role, unknown });
    }
  }
}

function validateOrigin(updateOrigin: string): void {
  if (!URL.canParse(updateOrigin)) fail("Desktop updater origin is not a valid URL", { updateOrigin });
  const { protocol, origin } = new URL(updateOrigin);
  if (protocol !== "https:" || origin !== updateOrigin) {
    fail("Desktop updater origin must be a bare https origin without a path", { updateOrigin });
  }
}

function validateWildcard(deliveryOrigin: string): void {
  if (!/^https:\/\/\*\.[a-z0-9](?:[a-z0-9-]{0,62}\.)+[a-z]{2,63}$/.test(deliveryOrigin)) {
    fail("Desktop updater wildcard origin must name one bare https delivery domain", { deliveryOrigin });
  }
}

function hasDuplicates(values: readonly string[]): boolean {
  return new Set(values).size < values.length;
}

function fail(message: string, additional?: Record<string, unknown>): never {
  throw new VError(message, { additional });
}
