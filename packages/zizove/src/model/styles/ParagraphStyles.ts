import { nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { ParagraphStylingProps } from "../properties/ParagraphStylingProps.ts";
import { RunStylingProps } from "../properties/RunStylingProps.ts";
import { revisionableNode } from "../revisions/revisionable.ts";
import { StyleRecord } from "./StyleRecord.ts";

/** The formatting of a paragraph or a paragraph style. */
@registerNodeType
export class ParagraphStyles extends StyleRecord {
  static override _typeName: string | undefined = "ParagraphStyles";

  @nodeField(() => RunStylingProps) override accessor rPr: RunStylingProps | undefined = undefined;
  @revisionableNode(() => ParagraphStylingProps) override accessor pPr: ParagraphStylingProps | undefined = undefined;
}

/** The default formatting of a document. */
@registerNodeType
export class DocumentStyles extends ParagraphStyles {
  static override _typeName: string | undefined = "DocumentStyles";
}

/** The formatting of a list style. */
@registerNodeType
export class NumberingStyles extends ParagraphStyles {
  static override _typeName: string | undefined = "NumberingStyles";
}
