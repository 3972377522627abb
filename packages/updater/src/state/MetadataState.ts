/*
 * Guards against replayed channel manifests by comparing a new one with the watermark stored for
 * its scope, which is the combination of product, edition, channel, platform and arch. The
 * judgement only computes: it returns a verdict and, if there is something to store, the `next`
 * state, and leaves reading and writing to the caller. `scopeOf` serves both the schema's
 * uniqueness check and the lookup, so a valid state has at most one watermark to compare with.
 */
import { err, isNewerVersion, ok, type Result } from "@zorvy/utils";
import * as v from "valibot";
import type { ChannelManifest } from "../manifests/ChannelManifest.ts";
import { digestSchema, positiveCountSchema, versionSchema } from "../values.ts";
import { updateScopeSchema } from "./InstallState.ts";
import { UpdateSettingsError } from "./UpdateSettingsError.ts";

const MAX_WATERMARKS = 32;

const watermark = v.strictObject({
  ...updateScopeSchema,
  metadataVersion: positiveCountSchema,
  signedSha256: digestSchema,
  maxSeenReleaseVersion: versionSchema,
  maxSeenReleaseManifestSha256: digestSchema,
});

export const metadataStateSchema = v.strictObject({
  schemaVersion: v.literal(1),
  watermarks: v.pipe(
    v.array(watermark),
    v.maxLength(MAX_WATERMARKS),
    v.check((all) => new Set(all.map(scopeOf)).size === all.length, "one watermark for each scope"),
  ),
});

/** The newest channel manifest seen, and the newest release that it has offered. Older ones are rejected. */
export type AntiReplayWatermark = v.InferOutput<typeof watermark>;
export type MetadataState = v.InferOutput<typeof metadataStateSchema>;

export const NO_WATERMARKS: MetadataState = { schemaVersion: 1, watermarks: [] };

export interface ManifestVerdict {
  /** "recover" means a return to the running release, although a newer one was seen. */
  status: "unchanged" | "advance" | "recover";
  watermark: AntiReplayWatermark;
}

/**
 * Compares a verified channel manifest with those seen before. `next` is the new state to store, if it has changed. A
 * release that is older than before is only accepted if it is the running version.
 */
export function judgeChannelManifest(
  state: MetadataState,
  manifest: ChannelManifest,
  identity: { product: string; version: string },
): Result<ManifestVerdict & { next?: MetadataState }, UpdateSettingsError> {
  const { edition, channel, platform, arch, metadataVersion, signedSha256, release } = manifest;
  const offered: AntiReplayWatermark = {
    product: identity.product,
    edition,
    channel,
    platform,
    arch,
    metadataVersion,
    signedSha256,
    maxSeenReleaseVersion: release.version,
    maxSeenReleaseManifestSha256: release.sha256,
  };
  const seen = state.watermarks.find((each) => scopeOf(each) === scopeOf(offered));
  if (!seen) {
    const next = { ...state, watermarks: [...state.watermarks, offered] };
    return ok({ status: "advance", watermark: offered, next });
  }

  const { maxSeenReleaseVersion, maxSeenReleaseManifestSha256 } = seen;
  if (metadataVersion < seen.metadataVersion) return refuseReplay(seen.metadataVersion, metadataVersion);
  // One metadata version stands for one signed content, so a different digest under the same
  // number is a conflict and not a replay.
  if (metadataVersion === seen.metadataVersion && signedSha256 !== seen.signedSha256) {
    return err(new UpdateSettingsError("METADATA_CONFLICT", { metadataVersion }));
  }
  // With 1.5.0 as the newest release seen, an offer of 1.4.0 is refused, but 1.0.0 passes while
  // 1.0.0 is the running version.
  const isOlderRelease = isNewerVersion(maxSeenReleaseVersion, release.version);
  if (isOlderRelease && release.version !== identity.version) {
    return refuseReplay(maxSeenReleaseVersion, release.version);
  }
  if (release.version === maxSeenReleaseVersion && release.sha256 !== maxSeenReleaseManifestSha256) {
    return err(new UpdateSettingsError("METADATA_CONFLICT", { releaseVersion: release.version }));
  }
  if (metadataVersion === seen.metadataVersion) return ok({ status: "unchanged", watermark: seen });
  // A recovery moves the manifest's version and digest forward but keeps the newest release seen.
  // If manifest 6 returns from 1.5.0 to the running 1.0.0, the watermark holds 6 and 1.5.0, so
  // manifest 7 with 1.4.0 is still refused.
  const next = isOlderRelease ? { ...offered, maxSeenReleaseVersion, maxSeenReleaseManifestSha256 } : offered;
  const watermarks = state.watermarks.map((each) => (each === seen ? next : each));
  return ok({ status: isOlderRelease ? "recover" : "advance", watermark: next, next: { ...state, watermarks } });
}

/**
 * An array in JSON keeps the borders between the parts, so that two different scopes can't give
 * the same string, as they could if the parts were simply joined.
 */
function scopeOf({ product, edition, channel, platform, arch }: AntiReplayWatermark): string {
  return JSON.stringify([product, edition, channel, platform, arch]);
}

function refuseReplay(storedVersion: string | number, receivedVersion: string | number) {
  return err(new UpdateSettingsError("METADATA_REPLAY", { storedVersion, receivedVersion }));
}
