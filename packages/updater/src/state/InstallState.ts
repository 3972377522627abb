import * as v from "valibot";
import { cacheEntryOf } from "../CacheEntry.ts";
import { ARCHITECTURES, CHANNELS, count, digest, PLATFORMS, positiveCount, version } from "../values.ts";

const MAX_QUARANTINED = 64;
const LATEST_DATE = 8.64e15;

export const shortText = v.pipe(v.string(), v.minLength(1), v.maxLength(256));
const time = v.pipe(count, v.maxValue(LATEST_DATE));
const errorCode = v.pipe(v.string(), v.regex(/^[A-Z][A-Z\d_]{0,127}$/));
const releaseManifest = cacheEntryOf("releaseManifest");
const artifact = cacheEntryOf("artifact");

/** The product and system that a manifest or candidate is meant for. */
export const updateScope = {
  product: shortText,
  edition: shortText,
  channel: v.picklist(CHANNELS),
  platform: v.picklist(PLATFORMS),
  arch: v.picklist(ARCHITECTURES),
};

const lastKnownGood = v.pipe(
  v.strictObject({ version, releaseManifest: v.nullable(releaseManifest), artifact: v.nullable(artifact) }),
  v.check((pair) => !pair.releaseManifest === !pair.artifact, "a complete cache pair or none"),
);

const pendingCandidate = v.strictObject({
  ...updateScope,
  version,
  metadataVersion: positiveCount,
  channelManifest: cacheEntryOf("channelManifest"),
  releaseManifest,
  /** Set once the installer is downloaded and verified, so that the candidate is ready. */
  targetArtifact: v.nullable(artifact),
});

const activeOperation = v.strictObject({
  operationId: shortText,
  requestDigest: digest,
  targetVersion: version,
  startedAt: time,
});

const quarantined = v.strictObject({
  version,
  releaseManifestSha256: digest,
  code: errorCode,
  quarantinedAt: time,
});

const errorOutcome = v.strictObject({
  status: v.literal("error"),
  operationId: v.nullable(shortText),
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
  operationId: shortText,
  requestDigest: digest,
  completedAt: time,
});

export const installState = v.pipe(
  v.strictObject({
    schemaVersion: v.literal(2),
    installedVersion: version,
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
export type InstallState = v.InferOutput<typeof installState>;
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
