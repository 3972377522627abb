import { createHash } from "node:crypto";
import { isAbsolute } from "node:path";
import { DocumentKind } from "@zorvy/constants";
import { userFiles } from "@zorvy/desktop-shell";
import * as v from "valibot";

const UUID = "[\\da-f]{8}(-[\\da-f]{4}){3}-[\\da-f]{12}";
const KEY = new RegExp(`^(file-[\\da-f]{64}|draft-${UUID})$`, "i");
const LAST_DATE = 8.64e15;

const absolutePath = v.pipe(v.string(), v.check(isAbsolute));
const recoverySource = v.variant("kind", [
  v.object({ kind: v.literal("file"), path: absolutePath }),
  v.object({
    kind: v.literal("draft"),
    resourceId: v.pipe(v.string(), v.regex(new RegExp(`^${UUID}$`, "i"))),
    originalPath: v.optional(absolutePath),
  }),
]);
/** What was copied: a file, given by its canonical path, or a document without a file. */
export type RecoverySource = v.InferOutput<typeof recoverySource>;

export const recoveryMetadata = v.object({
  version: v.literal(1),
  source: recoverySource,
  format: v.picklist(["docx", "xlsx"]),
  /** The document's name when the copy was taken. */
  displayName: v.string(),
  /** When the capture began, in milliseconds since 1970. */
  createdAt: v.pipe(v.number(), v.minValue(0), v.maxValue(LAST_DATE)),
  /**
   * SHA-256 of the file whose unsaved changes the copy contains. As long as the file has this digest, the copy is
   * newer, whatever the dates say. Missing in copies of earlier versions.
   */
  fileDigest: v.optional(v.string()),
  /** Comments that were being written. They aren't part of the package. */
  unsentComments: v.optional(v.array(v.string())),
  /** When the user was first offered the copy. It expires some time after that. */
  offeredAt: v.optional(v.number()),
});
export type RecoveryMetadata = v.InferOutput<typeof recoveryMetadata>;

/** A copy of unsaved work. Only conversion workers read and write the package at `path`. */
export interface RecoveryCopy {
  key: string;
  metadata: RecoveryMetadata;
  path: string;
  /** SHA-256 of what a later save has written, or was about to write, into the file. */
  savedDigest?: string;
}

export const formatOfKind = { [DocumentKind.DOC]: "docx", [DocumentKind.XLS]: "xlsx" } as const;
export const kindOfFormat = { docx: DocumentKind.DOC, xlsx: DocumentKind.XLS } as const;

/** Returns the recovery source of a file, which may be missing. */
export async function resolveRecoverySource(path: string): Promise<RecoverySource> {
  return { kind: "file", path: await userFiles.findKey(path) };
}

/** Whether the file is known to contain everything that its recovery copy does. `digest` is that of the file. */
export function isRecoveryCopyOutdated({ metadata, savedDigest }: RecoveryCopy, digest: string | undefined): boolean {
  // A save doesn't write unsent comments.
  const isSaved = savedDigest !== undefined && savedDigest === digest && !metadata.unsentComments?.length;
  return isSaved && digest !== metadata.fileDigest;
}

/** Like `isRecoveryCopyOutdated`, but reads the file. Only needed after a crash, as a save removes the copy. */
export async function isRecoveryCopySaved(copy: RecoveryCopy): Promise<boolean> {
  const { source } = copy.metadata;
  if (source.kind === "draft" || copy.savedDigest === undefined) return false;
  const digest = await userFiles.ask("readDigest", source.path);
  return digest.ok && isRecoveryCopyOutdated(copy, digest.payload);
}

/** Returns the key of a source's only copy, which is also the name of its folder. */
export function recoveryKey(source: RecoverySource): string {
  if (source.kind === "draft") return `draft-${source.resourceId}`;
  return `file-${createHash("sha256").update(source.path).digest("hex")}`;
}

export function isRecoveryKey(name: string): boolean {
  return KEY.test(name);
}

export function isDraftKey(key: string): boolean {
  return key.startsWith("draft-");
}

/** Whether `copy` belongs to the file with this canonical path. */
export function isRecoveryCopyOf(copy: RecoveryCopy | undefined, path: string): boolean {
  return copy?.key === recoveryKey({ kind: "file", path });
}
