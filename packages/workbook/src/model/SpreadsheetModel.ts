import type { AssetStub, EmbeddedStub } from "@zorvy/core-contracts";
import type { RangePath } from "@zorvy/ranges";
import type { PartNode, StyleSheetNode, ThemeNode, WorkbookNode, WorksheetNode } from "./PartNode.ts";

/**
 * A workbook at one moment. It never changes: an edit makes another one, which shares all that the edit hasn't touched.
 */
export interface SpreadsheetModel {
  readonly info: { readonly type: "spreadsheet" };
  readonly workbook: WorkbookNode;
  /** In the order of the workbook's sheets, with nothing for those that are no worksheets. */
  readonly worksheet: readonly (WorksheetNode | undefined)[];
  readonly styleSheet: StyleSheetNode;
  readonly sst: PartNode<"s:CT_Sst">;
  readonly metadata: PartNode<"s:CT_Metadata">;
  readonly theme: ThemeNode;
  readonly persons: PartNode<"sc:CT_PersonList">;
  /** The rich values of other programs, such as their pictures in cells, where the file has any. */
  readonly rvData?: PartNode<"rd:CT_RichValueData">;
  readonly rvStructures?: PartNode<"rd:CT_RichValueStructures">;
  readonly rvTypesInfo?: PartNode<"rd2:CT_RichValueTypesInfo">;
  readonly richValueRels?: PartNode<"xrvr:CT_RichValueRels">;
  /** The pictures that the program has put into cells, by the hash of their bytes. */
  readonly zorvyRichData: { readonly richData: Readonly<Record<string, CellPicture>> };
  /** By their ids. Only the workbook of a session has them. */
  readonly sections?: Readonly<Record<string, SecuredSection>>;
  /** The file holds something that is kept, but that the model knows nothing about. */
  readonly unsupported_: { readonly hasUnsupported: boolean };
}

/** Cells that some editors must not see. */
export interface SecuredSection {
  readonly id: string;
  readonly c_: readonly { readonly path: RangePath }[];
}

export interface CellPicture {
  readonly asset: {
    readonly id: string;
    readonly content: AssetStub | EmbeddedStub;
    readonly contentType: string;
    readonly contentExtension: string;
  };
  readonly name: string;
  /** How many there were when it was added. */
  readonly index: number;
}
