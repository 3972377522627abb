import type { OriginalParts, PackedPart } from "@zorvy/core-contracts";
import type { ConversionMethods } from "@zorvy/desktop-ipc";

/** What the worker keeps of a file, for its page and for saving. Assets go by the `index` of their stubs. */
export interface OpenedFile {
  readonly documentId: string;
  /** What a page asks to get the document. */
  readonly method: "openDocument" | "openSpreadsheet";
  /** For a file whose page writes also those parts anew that haven't changed. */
  readonly originals?: OriginalParts;
  /** The answer to that request, however often the page is loaded. */
  serve(): Promise<ConversionMethods[OpenedFile["method"]]["payload"]>;
  /** One that is damaged isn't what was packed. It is saved as it is, but not shown. */
  readAsset(index: number): { bytes: Uint8Array; isDamaged: boolean } | undefined;
  /** An asset as a save writes it. */
  copyAsset(index: number): Uint8Array | PackedPart | undefined;
}
