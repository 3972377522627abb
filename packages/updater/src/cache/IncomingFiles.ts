/*
 * Keeps each unfinished download as a `.part` file, with a `.resume.json` file beside it once some
 * bytes of a resumable download are confirmed. The map of partials holds just the downloads nobody
 * is writing: `sweep` fills it from disk, `resume` takes an id out, and the release callback puts
 * it back with its confirmed size. `sweep` deletes files of ours that the map doesn't know, so it
 * must run before any download is created or resumed.
 */
import { randomUUID } from "node:crypto";
import { open, readdir, rm, stat } from "node:fs/promises";
import { join } from "node:path";
import { isEqual } from "@zorvy/utils";
import { openOwnFile } from "../files/openOwnFile.ts";
import { syncFolder } from "../files/ownFolder.ts";
import { readOwnFile } from "../files/readOwnFile.ts";
import { replaceOwnFile } from "../files/writeOwnFile.ts";
import { CLEANUP_FAILURE } from "./CachePins.ts";
import { IncomingFile } from "./IncomingFile.ts";
import { parseResumeMetadata, type ResumeMetadata } from "./ResumeMetadata.ts";

/** An interrupted download that can be resumed. */
export interface PartialDownload {
  id: string;
  metadata: ResumeMetadata;
}

const MAX_METADATA_BYTES = 16 * 1024;
const OUR_FILES = /\.(?:part|resume\.json|tmp)$/;

/** The folder with unfinished downloads. */
export class IncomingFiles {
  readonly #folder: string;
  /** Interrupted downloads that aren't being written now, by their ids. */
  readonly #partials = new Map<string, ResumeMetadata>();

  constructor(folder: string) {
    this.#folder = folder;
  }

  /** Finds the interrupted downloads of an earlier run, and removes files that can't be resumed. */
  async sweep(): Promise<void> {
    const names = (await readdir(this.#folder, { withFileTypes: true })).filter((entry) => entry.isFile());
    for (const { name } of names) {
      if (!name.endsWith(".resume.json")) continue;
      const id = name.slice(0, -".resume.json".length);
      const metadata = await this.#recover(id);
      if (metadata) this.#partials.set(id, metadata);
    }
    const kept = new Set([...this.#partials.keys()].flatMap((id) => [`${id}.part`, `${id}.resume.json`]));
    // A `.part` without usable metadata, such as after a crash before the first checkpoint, counts
    // as a stray. Names that don't match the pattern are left alone.
    const strays = names.filter(({ name }) => OUR_FILES.test(name) && !kept.has(name));
    for (const { name } of strays) await rm(join(this.#folder, name), { force: true });
    if (strays.length) await syncFolder(this.#folder);
  }

  get partials(): PartialDownload[] {
    return [...this.#partials].map(([id, metadata]) => ({ id, metadata }));
  }

  /** Starts a download. It can only be resumed later if it has `metadata`. */
  async create(metadata?: Omit<ResumeMetadata, "schemaVersion" | "localSize">): Promise<IncomingFile> {
    const id = randomUUID();
    // `wx` fails if the file already exists, so a new download can't overwrite another one.
    const file = await open(this.#path(id), "wx", 0o600);
    return this.#incoming(id, file, metadata && { schemaVersion: 1, ...metadata, localSize: 0 });
  }

  /** Resumes an interrupted download. Returns `undefined` if its files have changed. */
  async resume({ id, metadata }: PartialDownload): Promise<IncomingFile | undefined> {
    // Taking the id out first hides the download from `partials` while it is written. An id that
    // isn't listed returns without touching its files, because a writer may still have them open.
    if (!this.#partials.delete(id)) return;
    // `#recover` gives `undefined` for unusable files, which never equals the metadata, so both
    // cases end in removal.
    if (isEqual(await this.#recover(id), metadata)) {
      return this.#incoming(id, (await openOwnFile(this.#path(id), "readWrite")).file, metadata);
    }
    await this.#remove(id);
  }

  async discard({ id }: Pick<PartialDownload, "id">): Promise<void> {
    this.#partials.delete(id);
    await this.#remove(id);
  }

  /** Returns the size of a download on disk and the time of its last progress. */
  async measure({ id }: Pick<PartialDownload, "id">): Promise<{ size: number; lastUsedAt: number }> {
    const [part, metadata] = await Promise.all([stat(this.#path(id)), stat(this.#metadataPath(id))]);
    // Both files count, since evicting a partial deletes both.
    return { size: part.size + metadata.size, lastUsedAt: Math.max(part.mtimeMs, metadata.mtimeMs) };
  }

  #incoming(id: string, file: ConstructorParameters<typeof IncomingFile>[1], metadata?: ResumeMetadata): IncomingFile {
    return new IncomingFile(this.#path(id), file, metadata?.localSize ?? 0, {
      confirm: async (localSize) => {
        // Without metadata nothing is stored, so such a download is removed on release.
        if (!metadata) return;
        const text = `${JSON.stringify({ ...metadata, localSize })}\n`;
        await replaceOwnFile(this.#metadataPath(id), Buffer.from(text), {
          stem: `resume.${id}`,
          cleanupFailure: CLEANUP_FAILURE,
        });
      },
      release: async (localSize) => {
        // The file may be longer than `localSize` here. The excess is cut off by `#recover` when
        // the download is resumed.
        if (metadata && localSize) this.#partials.set(id, { ...metadata, localSize });
        else await this.#remove(id);
      },
      remove: () => this.#remove(id),
    });
  }

  /** Truncates a download to its confirmed size. Returns its metadata, or `undefined` if it can't be resumed. */
  async #recover(id: string): Promise<ResumeMetadata | undefined> {
    const stored = await readOwnFile(this.#metadataPath(id), MAX_METADATA_BYTES);
    const metadata = stored.ok ? parseResumeMetadata(stored.payload) : undefined;
    // A confirmed size of 0 also ends here, as there is nothing to continue from.
    if (!metadata?.localSize) return;
    const opened = await openOwnFile(this.#path(id), "readWrite").catch(() => undefined);
    if (!opened) return;
    const { file, status } = opened;
    try {
      // With 8 MiB confirmed, a 10 MiB file is cut to 8 MiB and resumes there, while a 7 MiB file
      // has lost confirmed bytes and is rejected.
      if (status.size > metadata.localSize) await file.truncate(metadata.localSize);
      return status.size < metadata.localSize ? undefined : metadata;
    } finally {
      await file.close();
    }
  }

  async #remove(id: string): Promise<void> {
    // `force` accepts missing files: the metadata may never have been written, and after a
    // promotion the `.part` has already been renamed away.
    await Promise.all([this.#path(id), this.#metadataPath(id)].map((path) => rm(path, { force: true })));
    await syncFolder(this.#folder);
  }

  #path(id: string): string {
    return join(this.#folder, `${id}.part`);
  }

  #metadataPath(id: string): string {
    return join(this.#folder, `${id}.resume.json`);
  }
}
