import { action, observable } from "@zorvy/signals";

/**
 * What is known of an asset: those of the file are downloaded, those that the user inserts are uploaded and then safe.
 * A server checks them in between. "UNTRUSTED" is one that it doesn't give to this page yet.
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

/** An asset in the asset manager. Whoever waits for it observes it. */
export class AssetRecord {
  @observable.ref accessor source: Blob | undefined;
  @observable.ref accessor status: AssetStatus = "NONE";
  /** The SHA-256 of the bytes, in hexadecimal digits. */
  hash: string | undefined;

  /** It changes when a server knows another asset by this id. */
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

  /** The bytes, once they may be shown. */
  get trustedSource(): Blob | undefined {
    return this.isTrusted ? this.source : undefined;
  }

  /** Whether the bytes are on their way, or being checked. */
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

/** Only what a user has added while editing has a user. */
export function parseAssetId(id: string): { index: number; userId?: number } {
  const [index, userId] = id.split(":").reverse().map(Number);
  return { index: index!, ...(userId !== undefined && { userId }) };
}
