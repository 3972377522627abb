import { registerNodeType } from "../../common/nodeTypes.ts";
import { RunStylingProps } from "../properties/RunStylingProps.ts";
import { revisionableNode } from "../revisions/revisionable.ts";
import { StyleRecord } from "./StyleRecord.ts";

/** The formatting of a run or a character style. */
@registerNodeType
export class TextStyles extends StyleRecord {
  static override _typeName: string | undefined = "TextStyles";

  @revisionableNode(() => RunStylingProps, { arrayPaths: ["unsupported.children"] })
  override accessor rPr: RunStylingProps | undefined = undefined;
}
