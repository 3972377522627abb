import * as v from "valibot";
import { cacheEntryOf } from "../CacheEntry.ts";
import {
  ARCHITECTURES,
  CHANNELS,
  countSchema,
  digestSchema,
  PLATFORMS,
  positiveCountSchema,
  versionSchema,
} from "../values.ts";

const MAX_QUARANTINED = 64;
const LATEST_DATE = 8.64e15;

export const shortTextSchema = v.pipe(v.string(), v.minLength(1), v.maxLength(256));
const time = v.pipe(countSchema, v.maxValue(LATEST_DATE));
const errorCode = v.pipe(v.string(), v.regex(/^[A-Z][A-Z\d_]{0,127}$/));
const releaseManifest = cacheEntryOf("releaseManifest");
const artifact = cacheEntryOf("artifact");

/** The product and system that a manifest or candidate is meant for. */
export const updateScopeSchema = {
  product: shortTextSchema,
  edition: shortTextSchema,
  channel: v.picklist(CHANNELS),
  platform: v.picklist(PLATFORMS),
  arch: v.picklist(ARCHITECTURES),
};

const lastKnownGood = v.pipe(
  v.strictObject({
    version: versionSchema,
    releaseManifest: v.nullable(releaseManifest),
    artifact: v.nullable(artifact),
  }),
  v.check((pair) => !pair.releaseManifest === !pair.artifact, "a complete cache pair or none"),
);

const pendingCandidate = v.strictObject({
  ...updateScopeSchema,
  version: versionSchema,
  metadataVersion: positiveCountSchema,
  channelManifest: cacheEntryOf("channelManifest"),
  releaseManifest,
  /** Set once the installer is downloaded and verified, so that the candidate is ready. */
  targetArtifact: v.nullable(artifact),
});

const activeOperation = v.strictObject({
  operationId: shortTextSchema,
  requestDigest: digestSchema,
  targetVersion: versionSchema,
  startedAt: time,
});

const quarantined = v.strictObject({
  version: versionSchema,
  releaseManifestSha256: digestSchema,
  code: errorCode,
  quarantinedAt: time,
});

const errorOutcome = v.strictObject({
  status: v.literal("error"),
  operationId: v.nullable(shortTextSchema),
  code: errorCode,
  retryability: v.picklist(["retryable", "terminal"]),
  occurredAt: time,
  context: v.pipe(
    v.record(v.string(), v.nullable(v.union([v.pipe(v.string(), v.maxLength(2048)), v.number(), v.boolean()]))),
    v.maxEntries(32),
  ),
});

const coordinatorOutcome = v.strictObject({
  status: v.picklist([
    "COMMITTED",
    "RETRY_READY",
    "AUTHORIZATION_CANCELLED",
    "ROLLED_BACK",
    "REPAIR_REQUIRED",
    "TERMINAL_FAILURE",
  ]),
  operationId: shortTextSchema,
  requestDigest: digestSchema,
  completedAt: time,
});

export const installStateSchema = v.pipe(
  v.strictObject({
    schemaVersion: v.literal(2),
    installedVersion: versionSchema,
    /** The version and files for a rollback if the next update fails. */
    lastKnownGood,
    pendingCandidate: v.nullable(pendingCandidate),
    /** The installation that the coordinator is working on. */
    activeOperation: v.nullable(activeOperation),
    /** Releases that have failed and aren't offered again for a day. */
    quarantine: v.pipe(v.array(quarantined), v.maxLength(MAX_QUARANTINED)),
    lastOutcome: v.nullable(v.variant("status", [errorOutcome, coordinatorOutcome])),
  }),
  v.forward(
    v.check((state) => state.lastKnownGood.version === state.installedVersion, "the installed version"),
    ["lastKnownGood"],
  ),
  v.forward(
    v.check((state) => !state.pendingCandidate?.targetArtifact || !!state.lastKnownGood.artifact, "a way back"),
    ["pendingCandidate"],
  ),
  v.forward(
    v.check(
      ({ activeOperation, pendingCandidate }) =>
        !activeOperation ||
        (!!pendingCandidate?.targetArtifact && pendingCandidate.version === activeOperation.targetVersion),
      "an operation on the ready candidate",
    ),
    ["activeOperation"],
  ),
);

/** The state of installations and candidates that is kept across restarts. */
export type InstallState = v.InferOutput<typeof installStateSchema>;
export type PendingCandidate = v.InferOutput<typeof pendingCandidate>;
export type ActiveOperation = v.InferOutput<typeof activeOperation>;
export type CoordinatorOutcome = v.InferOutput<typeof coordinatorOutcome>;

/** Returns the state of a version that was installed without the updater: no cached files and no candidate. */
export function baselineInstallState(version: string): InstallState {
  return {
    schemaVersion: 2,
    installedVersion: version,
    lastKnownGood: { version, releaseManifest: null, artifact: null },
    pendingCandidate: null,
    activeOperation: null,
    quarantine: [],
    lastOutcome: null,
  };
}
