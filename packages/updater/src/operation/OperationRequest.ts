/*
 * Describes the request document that starts an operation and derives its TypeScript types from
 * the same schema. `readOperationRequest` takes bytes and applies the member schemas, then checks
 * that span several members: the platform must agree with everything that depends on it, the
 * target must be newer than the rollback, and the two versions must not share a cached file.
 * `cached` and `artifactPairSchema` describe both versions alike, and results reuse the pair for
 * their recovery artifact.
 */
import { isNewerVersion } from "@zorvy/utils";
import * as v from "valibot";
import {
  cacheKeySchema,
  countSchema,
  digestSchema,
  EDITIONS,
  INSTALLER_KINDS,
  installerKindOf,
  operationIdSchema,
  type Platform,
  targetSystemSchema,
  versionSchema,
} from "../values.ts";
import { documentReader } from "./readDocument.ts";
import { displaySafeTextSchema, sourceApplicationIdentitySchema } from "./SourceApplicationIdentity.ts";

export const MAX_REQUEST_BYTES = 256 * 1024;
const MAX_INSTALLER_BYTES = 8 * 1024 ** 3;
const MAX_MANIFEST_BYTES = 256 * 1024;

/**
 * The literal `kind` stops an installer entry from standing where a manifest is expected. Sizes
 * run from 1 to `maxBytes` inclusive, so an empty file can't be described.
 */
function cached<Kind extends string>(kind: Kind, maxBytes: number) {
  const size = v.pipe(v.number(), v.integer(), v.minValue(1), v.maxValue(maxBytes));
  return v.strictObject({ kind: v.literal(kind), cacheKey: cacheKeySchema, size, sha256: digestSchema });
}

/** A version with the cached files for installing it. */
export const artifactPairSchema = v.strictObject({
  version: versionSchema,
  installerKind: v.picklist(INSTALLER_KINDS),
  releaseManifest: cached("releaseManifest", MAX_MANIFEST_BYTES),
  installer: cached("artifact", MAX_INSTALLER_BYTES),
});

const installation = v.variant("kind", [
  v.strictObject({
    kind: v.literal("macos"),
    bundleIdentifier: v.pipe(v.string(), v.regex(/^[A-Za-z\d][A-Za-z\d.-]{0,255}$/)),
    executableName: displaySafeTextSchema,
  }),
  v.strictObject({
    kind: v.literal("windows"),
    upgradeCode: operationIdSchema,
    scope: v.literal("perMachine"),
    executableName: displaySafeTextSchema,
  }),
  v.strictObject({
    kind: v.literal("linux"),
    packageName: v.pipe(v.string(), v.regex(/^[a-z\d][a-z\d+.-]{0,127}$/)),
    executableName: displaySafeTextSchema,
  }),
]);

/**
 * Kept apart from `operationRequest` so that `fitsPlatform` can take its type from here without a
 * circular definition. The timeout ranges from one second to 24 hours.
 */
const fields = v.strictObject({
  schemaVersion: v.literal(1),
  operationId: operationIdSchema,
  createdAt: countSchema,
  product: v.strictObject({
    product: v.pipe(v.string(), v.regex(/^[a-z\d][a-z\d._-]{0,127}$/)),
    edition: v.picklist(EDITIONS),
  }),
  targetSystem: targetSystemSchema,
  /** The new version. */
  target: artifactPairSchema,
  /** The installed version, which is restored if the new one fails. */
  rollback: artifactPairSchema,
  installation,
  sourceApplication: sourceApplicationIdentitySchema,
  coordinatorSha256: digestSchema,
  windowsHelperSha256: v.optional(digestSchema),
  healthNonce: digestSchema,
  healthCheckTimeoutMs: v.pipe(v.number(), v.integer(), v.minValue(1000), v.maxValue(86_400_000)),
});

const operationRequest = v.pipe(
  fields,
  v.check(fitsPlatform, "Not a request for the platform"),
  v.check(({ target, rollback }) => isNewerVersion(target.version, rollback.version), "Not an update"),
  v.check(({ target, rollback }) => {
    // Keys are compared within each kind. With manifest keys m1 and m2 but installer key i1 twice,
    // the first pair passes, the second fails, and the request is rejected.
    const manifests = [target.releaseManifest, rollback.releaseManifest];
    const installers = [target.installer, rollback.installer];
    return [manifests, installers].every(([a, b]) => a!.cacheKey !== b!.cacheKey);
  }, "Two files under one name"),
);

export type ArtifactPair = v.InferOutput<typeof artifactPairSchema>;
/** The identity of the application in the system's package management. */
export type InstallationIdentity = v.InferOutput<typeof installation>;
/** The coordinator's instructions, written once by the application. */
export type OperationRequest = v.InferOutput<typeof operationRequest>;

export const readOperationRequest = documentReader(operationRequest, MAX_REQUEST_BYTES);

/** Returns the kind of installation on a platform. */
export function installationKindOf(platform: Platform): InstallationIdentity["kind"] {
  return platform === "windows" || platform === "macos" ? platform : "linux";
}

/**
 * For "debian" this requires a "linux" installation, a "posix" principal, Debian's installer kind
 * for both versions and no Windows helper.
 */
function fitsPlatform(request: v.InferOutput<typeof fields>): boolean {
  const { platform } = request.targetSystem;
  const isWindows = platform === "windows";
  // The last comparison makes the helper digest mandatory on Windows and forbidden elsewhere,
  // which `v.optional` can't express alone.
  return (
    request.installation.kind === installationKindOf(platform) &&
    request.sourceApplication.principal.kind === (isWindows ? "windows" : "posix") &&
    [request.target, request.rollback].every(({ installerKind }) => installerKind === installerKindOf[platform]) &&
    (request.windowsHelperSha256 !== undefined) === isWindows
  );
}
