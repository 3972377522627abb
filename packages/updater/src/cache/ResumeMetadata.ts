import * as v from "valibot";
import { type ArtifactDescriptor, artifactFileName } from "../manifests/ReleaseManifest.ts";
import { count, digest, INSTALLER_KINDS, positiveCount } from "../values.ts";

/** Whether an installer is that of the new version or that of the installed one. */
export type ArtifactRole = "target" | "rollback";

/** A tag by which a server promises that a file is the same byte for byte. */
const strongEtag = v.pipe(v.string(), v.regex(/^"[\x21\x23-\x7e]{0,1022}"$/));

const resumeMetadata = v.pipe(
  v.strictObject({
    schemaVersion: v.literal(1),
    role: v.picklist(["target", "rollback"]),
    url: v.pipe(v.string(), v.maxLength(2048), v.check(isPlainAddress)),
    kind: v.picklist(INSTALLER_KINDS),
    fileName: artifactFileName,
    size: positiveCount,
    sha256: digest,
    etag: strongEtag,
    /** How many bytes are safely on the disk. */
    localSize: count,
  }),
  v.check(({ url, fileName, kind }) => url.endsWith(`/${fileName}`) && fileName.toLowerCase().endsWith(`.${kind}`)),
  v.check(({ localSize, size }) => localSize <= size),
);

/** What a download must still agree with to go on where it was interrupted. */
export type ResumeMetadata = v.InferOutput<typeof resumeMetadata>;

export function parseResumeMetadata(bytes: Uint8Array): ResumeMetadata | undefined {
  try {
    const parsed = v.safeParse(resumeMetadata, JSON.parse(Buffer.from(bytes).toString()));
    return parsed.success ? parsed.output : undefined;
  } catch {
    return undefined;
  }
}

export function isStrongEtag(etag: string | null): etag is string {
  return v.is(strongEtag, etag);
}

/** Whether a download that was interrupted is one of this file. */
export function isDownloadOf(metadata: ResumeMetadata, artifact: ArtifactDescriptor, role: ArtifactRole): boolean {
  const { url, kind, fileName, size, sha256 } = artifact;
  return (
    metadata.role === role &&
    metadata.url === url &&
    metadata.kind === kind &&
    metadata.fileName === fileName &&
    metadata.size === size &&
    metadata.sha256 === sha256
  );
}

function isPlainAddress(url: string): boolean {
  if (!URL.canParse(url)) return false;
  const { protocol, origin, pathname } = new URL(url);
  return protocol === "https:" && url === origin + pathname;
}
