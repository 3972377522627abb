import { observable } from "@zorvy/signals";

/** What is known of an asset: whether its bytes are here, on their way, or not to be used. */
export type AssetStatus =
  | "NONE"
  | "UNTRUSTED"
  | "DOWNLOADING"
  | "DOWNLOADED"
  | "ERROR_DOWNLOAD"
  | "UPLOADING"
  | "ERROR_UPLOAD"
  | "VERIFICATION"
  | "SAFE"
  | "UNSAFE"
  | "DELETED";

/** An asset as those see it who wait for it. */
export type AssetState = Pick<AssetRecord, "source" | "hash" | "status" | "id" | "index" | "userId">;

/** An asset in the asset manager. */
export class AssetRecord {
  @observable.ref accessor source: Blob | undefined;
  @observable.ref accessor status: AssetStatus;
  /** An address that the bytes still have to be fetched from. */
  url: string | undefined;
  hash: string | undefined;

  constructor(
    status: AssetStatus,
    readonly id: string,
    readonly index: number,
    readonly userId: number | null,
    /** Who waits for the asset. */
    readonly callbacks: ((asset: AssetState) => void)[],
    private readonly handler: (asset: AssetState) => void,
  ) {
    this.status = status;
  }

  get isTrusted(): boolean {
    return this.source !== undefined && (this.status === "DOWNLOADED" || this.status === "SAFE");
  }

  setStatus(status: AssetStatus): void {
    this.status = status;
    this.handler(this.toRecord());
  }

  toRecord(): AssetState {
    const { source, hash, status, id, index, userId } = this;
    return { source, hash, status, id, index, userId };
  }
}
