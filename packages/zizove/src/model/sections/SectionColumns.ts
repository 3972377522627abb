import { BasedNode } from "../../common/BasedNode.ts";
import { field } from "../../common/fields.ts";
import { revisionableArray } from "../revisions/revisionable.ts";
import { SectionColumnsIdentity } from "./identities.ts";

/** One column with the gap behind it, in pixels. */
export interface SectionColumn {
  w?: number;
  space?: number;
}

/** The columns in which a section's text runs. */
@SectionColumnsIdentity.identifyAndRegister
export class SectionColumns extends BasedNode {
  @field accessor num: number | undefined;
  /** The gap between columns of equal width, in pixels. */
  @field accessor space = 90;
  /** Whether a line stands between the columns. */
  @field accessor sep = false;
  /** The columns when their widths differ. */
  @revisionableArray accessor col: readonly SectionColumn[] = [];
  @field accessor equalWidth = true;
}
