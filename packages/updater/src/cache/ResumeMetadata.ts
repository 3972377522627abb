import * as v from "valibot";
import { type ArtifactDescriptor, artifactFileName } from "../manifests/ReleaseManifest.ts";
import { countSchema, digestSchema, INSTALLER_KINDS, positiveCountSchema } from "../values.ts";

/** Whether an installer belongs to the new version or to the installed one. */
export type ArtifactRole = "target" | "rollback";

/** A tag that guarantees that a file on the server is identical byte for byte. */
const strongEtag = v.pipe(v.string(), v.regex(/^"[\x21\x23-\x7e]{0,1022}"$/));

const resumeMetadata = v.pipe(
  v.strictObject({
    schemaVersion: v.literal(1),
    role: v.picklist(["target", "rollback"]),
    url: v.pipe(v.string(), v.maxLength(2048), v.check(isPlainAddress)),
    kind: v.picklist(INSTALLER_KINDS),
    fileName: artifactFileName,
    size: positiveCountSchema,
    sha256: digestSchema,
    etag: strongEtag,
    /** The number of bytes that are safely on disk. */
    localSize: countSchema,
  }),
  v.check(({ url, fileName, kind }) => url.endsWith(`/${fileName}`) && fileName.toLowerCase().endsWith(`.${kind}`)),
  v.check(({ localSize, size }) => localSize <= size),
);

/** The properties of a download. It can only be resumed if they still match. */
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

/** Whether an interrupted download belongs to this file. */
export function belongsToArtifact(metadata: ResumeMetadata, artifact: ArtifactDescriptor, role: ArtifactRole): boolean {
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
