import { field, nodeField } from "../../common/fields.ts";
import { SectionIdentity } from "../../common/identities.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { findNodeType } from "../../common/nodeTypes.ts";
import type { SectionBorders } from "./SectionBorders.ts";
import { SectionColumns } from "./SectionColumns.ts";
import { SectionMargins } from "./SectionMargins.ts";
import { SectionReference } from "./SectionReference.ts";
import { SectionSize } from "./SectionSize.ts";

/** How the pages of a section are numbered. */
export interface PageNumbering {
  /** The name of the number format. */
  fmt?: string;
  start?: number;
  /** The heading level whose number precedes the page's, and what stands between them. */
  chapStyle?: number;
  chapSep?: string;
}

export interface LineNumbering {
  countBy?: number;
  start?: number;
  /** The distance to the text, in pixels. */
  distance?: number;
  restart?: string;
}

/** A stretch of the document with pages of one kind. */
@SectionIdentity.identifyAndRegister
export class SectionNode extends ModelTreeNode {
  @nodeField(() => findNodeType("TreeBaseStyle"), { keepsNode: true, madeOnUse: true }) accessor styles: any;
  @nodeField(() => SectionReference) accessor header: SectionReference = new SectionReference();
  @nodeField(() => SectionReference) accessor footer: SectionReference = new SectionReference();
  @nodeField(() => SectionColumns) accessor cols: SectionColumns = new SectionColumns();
  @nodeField(() => SectionSize) accessor pgSz: SectionSize = new SectionSize();
  @nodeField(() => SectionMargins) accessor pgMar: SectionMargins = new SectionMargins();
  @nodeField(() => findNodeType("SectionBorders")) accessor pgBorders: SectionBorders | undefined;
  /** Whether the first page has a header and a footer of its own. */
  @field accessor titlePg = false;
  /** Where the section begins: "nextPage", "continuous", "evenPage", "oddPage" or "nextColumn". */
  @field accessor type = "nextPage";
  /** Where the text stands on a page that it doesn't fill. */
  @field accessor vAlign = "top";
  @field accessor pgNumType: PageNumbering | undefined;
  @field accessor lineNumbers: LineNumbering | undefined;
}
