import { action, observable } from "@zorvy/signals";

/** What is known of an asset: those of the file are downloaded, those that the user inserts are uploaded and then safe. */
export type AssetStatus =
  "NONE" | "DOWNLOADING" | "DOWNLOADED" | "ERROR_DOWNLOAD" | "UPLOADING" | "SAFE" | "ERROR_UPLOAD";

/** An asset in the asset manager. Whoever waits for it observes it. */
export class AssetRecord {
  @observable.ref accessor source: Blob | undefined;
  @observable.ref accessor status: AssetStatus = "NONE";
  /** The SHA-256 of the bytes, in hexadecimal digits. */
  hash: string | undefined;

  constructor(readonly id: string) {}

  get reference(): { index: number; userId?: number } {
    return parseAssetId(this.id);
  }

  get isTrusted(): boolean {
    return this.status === "DOWNLOADED" || this.status === "SAFE";
  }

  /** Whether the bytes are on their way. */
  get isBusy(): boolean {
    return this.status === "DOWNLOADING" || this.status === "UPLOADING";
  }

  @action receive(source: Blob, hash: string, status: "DOWNLOADED" | "SAFE"): this {
    this.source = source;
    this.hash = hash;
    this.status = status;
    return this;
  }
}

/** Only what a user has added while editing has a user. */
export function parseAssetId(id: string): { index: number; userId?: number } {
  const [index, userId] = id.split(":").reverse().map(Number);
  return { index: index!, ...(userId !== undefined && { userId }) };
}
