import { nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { BorderSet } from "./BorderSet.ts";
import { BorderStyle } from "./BorderStyle.ts";

export const paragraphBorderSides = ["left", "top", "right", "bottom", "between", "bar"] as const;

/** The borders of a paragraph. Each side is inherited separately. */
@registerNodeType
export class ParagraphBorders extends BorderSet {
  static override _typeName: string | undefined = "ParagraphBorders";

  /** The line between paragraphs with the same borders. */
  @nodeField(() => BorderStyle) accessor between: BorderStyle | undefined;
  /** The line next to the text on the outer side of facing pages. */
  @nodeField(() => BorderStyle) accessor bar: BorderStyle | undefined;
}
