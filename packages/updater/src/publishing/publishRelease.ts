/*
 * Writes a release into a folder as three files: the package, a signed release manifest and a
 * signed channel manifest that refers to the latter by digest. The channel manifest is replaced
 * last, so it never points to files that aren't there yet. The release manifest is created once
 * for each edition, version and target and then reused, while the channel manifest is signed anew
 * by each successful call.
 */
import { copyFile, mkdir, readFile, rename, writeFile } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { hasErrorCode } from "@zorvy/utils";
import { digestFile } from "../cache/digestFile.ts";
import { channelManifestPath, releasePath } from "../manifests/feedUrls.ts";
import { sha256 } from "../manifests/SignedEnvelope.ts";
import { installerKindOf, type TargetSystem, type UpdateChannel } from "../values.ts";
import type { SigningKeys } from "./SigningKey.ts";

export interface ReleaseOptions {
  /** The folder that the update server serves. */
  feed: string;
  keys: SigningKeys;
  product: string;
  edition: string;
  version: string;
  target: TargetSystem;
  channel: UpdateChannel;
  /** The path of the package. */
  installer: string;
  /**
   * Matters only when the release manifest is first created; later calls keep the date that was
   * signed then.
   */
  publishedAt?: Date;
}

/**
 * Adds a package to a feed and offers it on a channel. Existing files stay, because clients need the package of their
 * installed version for a rollback. An already published version can only be offered on another channel.
 */
export async function publishRelease(options: ReleaseOptions): Promise<void> {
  const { feed, keys, edition, version, target, channel } = options;
  const manifestPath = releasePath(edition, version, target, "manifest.json");
  // Signing again would change the date and thus the digest to which channel manifests already
  // refer, so existing bytes are taken as they are.
  const release = (await read(join(feed, manifestPath))) ?? Buffer.from(await describeRelease(options));
  const published = JSON.parse(release.toString()).signed.artifact;
  const { sha256: digest } = await digestFile(options.installer, "artifact");
  if (published.sha256 !== digest) throw new Error(`Version ${version} is published already, with another package.`);
  // The destination comes from the manifest, not from the options, so the same package under
  // another local name still goes to the published URL.
  await replace(join(feed, published.url), (draft) => copyFile(options.installer, draft));
  await replace(join(feed, manifestPath), (draft) => writeFile(draft, release));

  const path = join(feed, channelManifestPath(edition, channel, target));
  // The version continues from the channel's own manifest: 4 becomes 5, and a channel without one
  // starts at 1.
  const previous = await read(path);
  const manifest = keys.channel.sign({
    _type: "channel",
    specVersion: "1.0",
    metadataVersion: previous ? JSON.parse(previous.toString()).signed.metadataVersion + 1 : 1,
    edition,
    channel,
    ...target,
    release: { version, url: manifestPath, size: release.length, sha256: sha256(release) },
  });
  await replace(path, (draft) => writeFile(draft, manifest));
}

async function describeRelease(options: ReleaseOptions): Promise<string> {
  const { keys, product, edition, version, target, installer, publishedAt = new Date() } = options;
  const { size, sha256: digest } = await digestFile(installer, "artifact");
  const fileName = basename(installer);
  const kind = installerKindOf[target.platform];
  return keys.release.sign({
    _type: "release",
    specVersion: "1.0",
    version,
    edition,
    product,
    ...target,
    publishedAt: publishedAt.toISOString(),
    artifact: { kind, fileName, url: releasePath(edition, version, target, fileName), size, sha256: digest },
    releaseNotesUrl: null,
  });
}

/**
 * Only a missing file gives `undefined`. Other errors must surface, or an unreadable channel
 * manifest would restart its version at 1.
 */
async function read(path: string): Promise<Buffer | undefined> {
  try {
    return await readFile(path);
  } catch (error) {
    if (hasErrorCode(error, "ENOENT")) return undefined;
    throw error;
  }
}

/** Replaces a file atomically, because clients may be downloading it. */
async function replace(path: string, write: (draft: string) => Promise<void>): Promise<void> {
  // The draft lies beside its target, for example `manifest.json.draft`, so that the rename stays
  // within one file system. If writing fails, the previous file is untouched.
  const draft = `${path}.draft`;
  await mkdir(dirname(path), { recursive: true });
  await write(draft);
  await rename(draft, path);
}
