/*
 * Builds a complete operation request for tests out of fixed values, so equal arguments give equal
 * data. Target and rollback come from the same pair builder and differ only in version and cache
 * key. Overrides are spread last and replace whole top-level fields, so a changed nested object
 * must be passed in full.
 */
import type { ArtifactPair, OperationRequest } from "../operation/OperationRequest.ts";

/** Returns a valid request to update from 1.0.0 to 1.1.0 on Debian. */
export function sampleRequest(changes: Partial<OperationRequest> = {}): OperationRequest {
  return {
    schemaVersion: 1,
    operationId: "0d9f6a1e-5b1c-4c1b-9d0e-2f7a8b3c4d5e",
    createdAt: 1_790_000_000_000,
    product: { product: "lumoko-scrivo", edition: "public" },
    targetSystem: { platform: "debian", arch: "x64" },
    target: samplePair("1.1.0"),
    rollback: samplePair("1.0.0"),
    installation: { kind: "linux", packageName: "lumoko-scrivo", executableName: "lumoko-scrivo" },
    sourceApplication: {
      principal: { kind: "posix", uid: 1000 },
      mainProcess: { pid: 100, startIdentity: "boot:1" },
      relatedProcesses: [{ pid: 101, startIdentity: "boot:2" }],
    },
    coordinatorSha256: "c".repeat(64),
    healthNonce: "0123456789abcdef".repeat(4),
    healthCheckTimeoutMs: 90_000,
    ...changes,
  };
}

export function samplePair(version: string): ArtifactPair {
  // Both entries of a pair share this key, such as "release-1.1.0", and differ in their kind.
  const name = `release-${version}`;
  return {
    version,
    installerKind: "deb",
    releaseManifest: { kind: "releaseManifest", cacheKey: name, size: 900, sha256: "a".repeat(64) },
    installer: { kind: "artifact", cacheKey: name, size: 4000, sha256: "b".repeat(64) },
  };
}
