import { BasedNode } from "../../common/BasedNode.ts";
import { field } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";

/** The frame that a paragraph stands in, beside the flow of the text. Lengths are pixels. */
@registerNodeType
export class ParagraphFrameProps extends BasedNode {
  static override _typeName: string | undefined = "ParagraphFrameProps";

  @field accessor x: number | undefined;
  @field accessor y: number | undefined;
  @field accessor xAlign: string | undefined;
  @field accessor yAlign: string | undefined;
  /** What `x` and `y` are counted from: "text", "margin" or "page". */
  @field accessor hAnchor: string | undefined;
  @field accessor vAnchor: string | undefined;
  @field accessor w: number | undefined;
  @field accessor h: number | undefined;
  /** What `h` means: "auto", "exact" or "atLeast". */
  @field accessor hRule: string | undefined;
  @field accessor wrap: string | undefined;
  /** The distance to the text around the frame. */
  @field accessor hSpace: number | undefined;
  @field accessor vSpace: number | undefined;
  @field accessor dropCap: string | undefined;
  @field accessor dropCapLineHeight: number | undefined;
  @field accessor anchorLock: boolean | undefined;
}

/** Neighbouring paragraphs that agree in all of these stand in one frame. */
export const frameKeys = [
  "x",
  "y",
  "xAlign",
  "yAlign",
  "hAnchor",
  "vAnchor",
  "w",
  "h",
  "hRule",
  "vSpace",
  "wrap",
  "dropCap",
  "dropCapLineHeight",
  "anchorLock",
] as const satisfies readonly (keyof ParagraphFrameProps)[];
