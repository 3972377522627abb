import { action, observable } from "@zorvy/signals";

/**
 * The state of an asset. Assets of the file are downloaded. Those that the user inserts are uploaded, then verified by
 * a server, and then "SAFE". "UNTRUSTED" means that the server doesn't provide it to this renderer yet.
 */
export type AssetStatus =
  | "NONE"
  | "DOWNLOADING"
  | "DOWNLOADED"
  | "ERROR_DOWNLOAD"
  | "UPLOADING"
  | "ERROR_UPLOAD"
  | "VERIFICATION"
  | "UNTRUSTED"
  | "SAFE"
  | "UNSAFE"
  | "DELETED";

/** An asset in the asset manager. Its state is observable. */
export class AssetRecord {
  @observable.ref accessor source: Blob | undefined;
  @observable.ref accessor status: AssetStatus = "NONE";
  /** SHA-256 of the bytes in hexadecimal. */
  hash: string | undefined;

  /** Changes if the server already uses this id for another asset. */
  id: string;

  constructor(id: string) {
    this.id = id;
  }

  get reference(): { index: number; userId?: number } {
    return parseAssetId(this.id);
  }

  get isTrusted(): boolean {
    return this.source !== undefined && (this.status === "DOWNLOADED" || this.status === "SAFE");
  }

  /** The bytes, if they may be displayed. */
  get trustedSource(): Blob | undefined {
    return this.isTrusted ? this.source : undefined;
  }

  /** Whether the asset is being transferred or verified. */
  get isBusy(): boolean {
    return this.status === "DOWNLOADING" || this.status === "UPLOADING" || this.status === "VERIFICATION";
  }

  @action receive(source: Blob, hash: string, status: "DOWNLOADED" | "SAFE"): this {
    this.source = source;
    this.hash = hash;
    this.status = status;
    return this;
  }
}

/** Parses the id of an asset. Only assets that were added while editing have a `userId`. */
export function parseAssetId(id: string): { index: number; userId?: number } {
  const [index, userId] = id.split(":").reverse().map(Number);
  return { index: index!, ...(userId !== undefined && { userId }) };
}
