import type { Result } from "@zorvy/utils";
import * as v from "valibot";
import { digestSchema, positiveCountSchema, type UpdateChannel, versionSchema } from "../values.ts";
import { releasePath, resolveReleaseUrl } from "./feedUrls.ts";
import { ManifestError, manifestResult } from "./ManifestError.ts";
import {
  commonFields,
  isSameTarget,
  MAX_CHANNEL_MANIFEST_BYTES,
  MAX_RELEASE_MANIFEST_BYTES,
  type ManifestContext,
  readFields,
  text,
  unvalidatedObject,
} from "./manifestFields.ts";
import { openSignedEnvelope } from "./SignedEnvelope.ts";

const body = v.object({
  _type: v.literal("channel"),
  ...commonFields,
  /** Incremented with each new manifest of the channel, so that an old manifest can't be presented as the newest. */
  metadataVersion: positiveCountSchema,
  channel: text,
  release: unvalidatedObject,
});

const releasePointer = v.object({
  version: versionSchema,
  url: text,
  size: v.pipe(positiveCountSchema, v.maxValue(MAX_RELEASE_MANIFEST_BYTES)),
  sha256: digestSchema,
});

/** The release that a channel offers for one kind of system. */
export interface ChannelManifest extends v.InferOutput<typeof body> {
  channel: UpdateChannel;
  release: v.InferOutput<typeof releasePointer>;
  rawSha256: string;
  signedSha256: string;
}

export function parseChannelManifest(
  bytes: Uint8Array,
  { updater, channel, target }: ManifestContext,
): Result<ChannelManifest, ManifestError> {
  return manifestResult(() => {
    const envelope = openSignedEnvelope(bytes, MAX_CHANNEL_MANIFEST_BYTES, "channel", updater.root);
    const manifest = readFields(body, envelope.signed, "channel");
    if (manifest.edition !== updater.identity.edition || manifest.channel !== channel) {
      throw new ManifestError("IDENTITY_MISMATCH", { scope: "channel" });
    }
    if (!updater.allowedChannels.includes(channel)) {
      throw new ManifestError("IDENTITY_MISMATCH", { scope: "channelAllowlist" });
    }
    if (!isSameTarget(manifest, target)) throw new ManifestError("TARGET_MISMATCH", { scope: "channel" });
    const release = readFields(releasePointer, manifest.release, "channel.release");
    const path = releasePath(manifest.edition, release.version, target, "manifest.json");
    const url = resolveReleaseUrl(release.url, path, updater.updateOrigin);
    const { rawSha256, signedSha256 } = envelope;
    return { ...manifest, channel, release: { ...release, url }, rawSha256, signedSha256 };
  });
}
