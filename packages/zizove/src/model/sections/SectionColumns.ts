import { BasedNode } from "../../common/BasedNode.ts";
import { field, holds } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { revisionableArray } from "../revisions/revisionable.ts";

/** One column with the gap behind it, in pixels. */
export interface SectionColumn {
  w?: number;
  space?: number;
}

/** The columns in which a section's text runs. */
@registerNodeType
export class SectionColumns extends BasedNode {
  static override _typeName: string | undefined = "SectionColumns";

  @field @holds("number") accessor num: number | undefined;
  /** The gap between columns of equal width, in pixels. */
  @field accessor space = 90;
  /** Whether a line stands between the columns. */
  @field accessor sep = false;
  /** The columns when their widths differ. */
  @revisionableArray @holds([{ w: "number", space: "number" }]) accessor col: readonly SectionColumn[] = [];
  @field accessor equalWidth = true;
}
