import type { OriginalParts, PackedPart } from "@zorvy/core-contracts";
import type { ConversionMethods } from "@zorvy/desktop-ipc";

/**
 * The data of a file that the worker keeps for its renderer and for saving. Assets are identified by the `index` of
 * their stubs.
 */
export interface OpenedFile {
  readonly documentId: string;
  /** The request with which a renderer gets the document. */
  readonly method: "openDocument" | "openSpreadsheet";
  /** Only for files whose renderer also writes unchanged parts again. */
  readonly originals?: OriginalParts;
  /** Returns the response to `method`. It can be called again when the renderer is reloaded. */
  serve(): Promise<ConversionMethods[OpenedFile["method"]]["payload"]>;
  /** Returns an asset. A damaged one is saved unchanged, but not shown. */
  readAsset(index: number): { bytes: Uint8Array; isDamaged: boolean } | undefined;
  /** Returns an asset in the form in which it is saved. */
  copyAsset(index: number): Uint8Array | PackedPart | undefined;
}
