import type { AssetStub, EmbeddedStub } from "@zorvy/core-contracts";
import type { RangePath } from "@zorvy/ranges";
import type { PartNode, StyleSheetNode, ThemeNode, WorkbookNode, WorksheetNode } from "./PartNode.ts";

/** An immutable state of a workbook. An edit creates another one, which shares all unchanged parts. */
export interface SpreadsheetModel {
  readonly info: { readonly type: "spreadsheet" };
  readonly workbook: WorkbookNode;
  /** In the order of the workbook's sheets, with `undefined` for other kinds of sheets. */
  readonly worksheet: readonly (WorksheetNode | undefined)[];
  readonly styleSheet: StyleSheetNode;
  readonly sst: PartNode<"s:CT_Sst">;
  readonly metadata: PartNode<"s:CT_Metadata">;
  readonly theme: ThemeNode;
  readonly persons: PartNode<"sc:CT_PersonList">;
  /** Rich values of other programs, such as their pictures in cells, if the file has any. */
  readonly rvData?: PartNode<"rd:CT_RichValueData">;
  readonly rvStructures?: PartNode<"rd:CT_RichValueStructures">;
  readonly rvTypesInfo?: PartNode<"rd2:CT_RichValueTypesInfo">;
  readonly richValueRels?: PartNode<"xrvr:CT_RichValueRels">;
  /** The pictures that this program has inserted into cells, by the hash of their bytes. */
  readonly zorvyRichData: { readonly richData: Readonly<Record<string, CellPicture>> };
  /** By id. Only set in sessions with several users. */
  readonly sections?: Readonly<Record<string, SecuredSection>>;
  /** Whether the file contains something that the model doesn't support. It is kept. */
  readonly unsupported_: { readonly hasUnsupported: boolean };
}

/** Cells that are hidden from some editors. */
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
  /** The number of pictures when this one was added. */
  readonly index: number;
}
