import type { Result } from "@zorvy/utils";
import * as v from "valibot";
import type { UpdaterConfig } from "../config/UpdaterConfig.ts";
import {
  digestSchema,
  INSTALLER_KINDS,
  installerKindOf,
  positiveCountSchema,
  type TargetSystem,
  versionSchema,
} from "../values.ts";
import type { ChannelManifest } from "./ChannelManifest.ts";
import { releasePath, resolveReleaseUrl } from "./feedUrls.ts";
import { ManifestError, manifestResult } from "./ManifestError.ts";
import {
  commonFields,
  isSameTarget,
  MAX_ARTIFACT_BYTES,
  MAX_RELEASE_MANIFEST_BYTES,
  type ManifestContext,
  readFields,
  text,
  unvalidatedObject,
} from "./manifestFields.ts";
import { openSignedEnvelope, sha256 } from "./SignedEnvelope.ts";

const body = v.object({
  _type: v.literal("release"),
  ...commonFields,
  version: versionSchema,
  product: text,
  publishedAt: v.pipe(v.string(), v.check(isCanonicalTime)),
  artifact: unvalidatedObject,
  releaseNotesUrl: v.unknown(),
});

export const artifactFileName = v.pipe(v.string(), v.regex(/^[A-Za-z\d][\w.-]{0,255}$/));

const artifactFields = v.object({
  kind: v.picklist(INSTALLER_KINDS),
  fileName: artifactFileName,
  url: text,
  size: v.pipe(positiveCountSchema, v.maxValue(MAX_ARTIFACT_BYTES)),
  sha256: digestSchema,
});

/** The installer of a release. */
export type ArtifactDescriptor = v.InferOutput<typeof artifactFields>;

/** The description of a release for one kind of system. */
export interface ReleaseManifest extends v.InferOutput<typeof body> {
  artifact: ArtifactDescriptor;
  releaseNotesUrl: string | null;
  rawSha256: string;
}

/**
 * Reads the manifest of the release that a channel offers. Its size and digest must match those in the channel
 * manifest.
 */
export function verifyReleaseManifest(
  bytes: Uint8Array,
  { release }: ChannelManifest,
  context: Omit<ManifestContext, "channel">,
): Result<ReleaseManifest, ManifestError> {
  return manifestResult(() => {
    if (bytes.length !== release.size) {
      const sizes = { expected: release.size, actual: bytes.length };
      throw new ManifestError("SIZE_MISMATCH", { scope: "releaseManifest", ...sizes });
    }
    if (sha256(bytes) !== release.sha256) throw new ManifestError("HASH_MISMATCH", { scope: "releaseManifest" });
    return readRelease(bytes, release.version, context);
  });
}

/** Reads the manifest of the installed version, or of an earlier one. */
export function parseInstalledReleaseManifest(
  bytes: Uint8Array,
  version: string,
  context: Omit<ManifestContext, "channel">,
): Result<ReleaseManifest, ManifestError> {
  return manifestResult(() => readRelease(bytes, version, context));
}

function readRelease(
  bytes: Uint8Array,
  expectedVersion: string,
  { updater, target }: Omit<ManifestContext, "channel">,
): ReleaseManifest {
  const envelope = openSignedEnvelope(bytes, MAX_RELEASE_MANIFEST_BYTES, "release", updater.root);
  const manifest = readFields(body, envelope.signed, "release");
  const { edition, product } = updater.identity;
  if (manifest.version !== expectedVersion) throw new ManifestError("VERSION_MISMATCH", { scope: "release" });
  if (manifest.edition !== edition || manifest.product !== product) {
    throw new ManifestError("IDENTITY_MISMATCH", { scope: "release" });
  }
  if (!isSameTarget(manifest, target)) throw new ManifestError("TARGET_MISMATCH", { scope: "release" });
  return {
    ...manifest,
    artifact: readArtifact(manifest.artifact, expectedVersion, target, updater),
    releaseNotesUrl: readNotesUrl(manifest.releaseNotesUrl),
    rawSha256: envelope.rawSha256,
  };
}

function readArtifact(
  value: unknown,
  version: string,
  target: TargetSystem,
  updater: UpdaterConfig,
): ArtifactDescriptor {
  const artifact = readFields(artifactFields, value, "release.artifact");
  const { kind, fileName } = artifact;
  if (kind !== installerKindOf[target.platform] || !fileName.toLowerCase().endsWith(`.${kind}`)) {
    throw new ManifestError("TARGET_MISMATCH", { scope: "release.artifact" });
  }
  if ((target.platform === "macos") !== (target.arch === "universal")) {
    throw new ManifestError("TARGET_MISMATCH", { scope: "release.artifactArchitecture" });
  }
  const path = releasePath(updater.identity.edition, version, target, fileName);
  return { ...artifact, url: resolveReleaseUrl(artifact.url, path, updater.updateOrigin) };
}

function readNotesUrl(value: unknown): string | null {
  const scope = "release.releaseNotesUrl";
  const notesUrl = readFields(v.nullable(text), value, scope);
  if (notesUrl === null) return null;
  const { protocol, username, password, href } = URL.canParse(notesUrl) ? new URL(notesUrl) : ({} as Partial<URL>);
  if (protocol !== "https:" || username || password) throw new ManifestError("INVALID_URL", { scope });
  return href!;
}

/** Whether a string is a valid UTC time in the form "2026-12-27T04:35:00Z", with or without milliseconds. */
function isCanonicalTime(value: string): boolean {
  if (!/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(?:\.\d{3})?Z$/.test(value)) return false;
  const time = Date.parse(value);
  const withFraction = value.includes(".") ? value : value.replace("Z", ".000Z");
  return Number.isFinite(time) && new Date(time).toISOString() === withFraction;
}
