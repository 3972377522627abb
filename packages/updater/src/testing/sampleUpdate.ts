/*
 * Builds the data of an update that is ready to install, for tests that need its parts to agree
 * with each other. Releases are made first, the channel is derived from the new release, and the
 * cache entries take their digests from these manifests. Nothing is random or read from disk, so
 * the same two versions give the same result.
 */
import { createHash } from "node:crypto";
import type { CacheEntry, CacheKind } from "../CacheEntry.ts";
import type { ChannelManifest } from "../manifests/ChannelManifest.ts";
import type { ReadyUpdate } from "../manifests/ReadyUpdate.ts";
import type { ReleaseManifest } from "../manifests/ReleaseManifest.ts";

const common = { specVersion: "1.0", edition: "public", platform: "debian", arch: "x64" } as const;
/**
 * Hashing a descriptive text gives a well-formed digest that differs between versions and document
 * types without any real file.
 */
const digestOf = (text: string) => createHash("sha256").update(text).digest("hex");

/** Returns a consistent update from one version to another. Its files don't exist. */
export function sampleUpdate(version = "1.1.0", installed = "1.0.0"): ReadyUpdate {
  const release = sampleRelease(version);
  const previous = sampleRelease(installed);
  // Made from the release itself, so the digest that the channel states equals the `rawSha256` of
  // the release manifest.
  const channel = sampleChannel(release);
  return {
    candidate: {
      channel,
      release,
      channelCache: entryOf("channelManifest", channel.rawSha256),
      releaseCache: entryOf("releaseManifest", release.rawSha256),
    },
    targetArtifact: entryOf("artifact", release.artifact.sha256),
    rollback: {
      version: installed,
      manifest: previous,
      releaseManifest: entryOf("releaseManifest", previous.rawSha256),
      artifact: entryOf("artifact", previous.artifact.sha256),
    },
  };
}

function sampleRelease(version: string): ReleaseManifest {
  const fileName = `editor_${version}_amd64.deb`;
  const url = `https://updates.example.org/releases/public/${version}/debian/x64/${fileName}`;
  return {
    _type: "release",
    ...common,
    version,
    product: "editor",
    publishedAt: "2026-12-27T00:00:00Z",
    artifact: { kind: "deb", fileName, url, size: 100, sha256: digestOf(fileName) },
    releaseNotesUrl: null,
    rawSha256: digestOf(`release ${version}`),
  };
}

/**
 * The address must name the same version as the release, so both are taken from the one argument.
 */
function sampleChannel({ version, rawSha256 }: ReleaseManifest): ChannelManifest {
  const url = `https://updates.example.org/releases/public/${version}/debian/x64/manifest.json`;
  return {
    _type: "channel",
    ...common,
    metadataVersion: 1,
    channel: "stable",
    release: { version, url, size: 100, sha256: rawSha256 },
    rawSha256: digestOf(`channel ${version}`),
    signedSha256: digestOf(`signed ${version}`),
  };
}

/**
 * The kind is hashed along with the digest, so entries of different kinds get different keys even
 * for equal contents.
 */
function entryOf<Kind extends CacheKind>(kind: Kind, sha256: string): CacheEntry<Kind> {
  return { kind, cacheKey: digestOf(kind + sha256), size: 100, sha256 };
}
