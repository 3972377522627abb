import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";

/** The frame of a paragraph that is positioned outside the flow of the text. Lengths are in pixels. */
@registerNodeType
export class ParagraphFrameProps extends BasedNode {
  static override _typeName: string | undefined = "ParagraphFrameProps";

  @field @hasType("number") accessor x: number | undefined;
  @field @hasType("number") accessor y: number | undefined;
  @field @hasType("string") accessor xAlign: string | undefined;
  @field @hasType("string") accessor yAlign: string | undefined;
  /** The area that `x` and `y` are relative to: "text", "margin" or "page". */
  @field @hasType("string") accessor hAnchor: string | undefined;
  @field @hasType("string") accessor vAnchor: string | undefined;
  @field @hasType("number") accessor w: number | undefined;
  @field @hasType("number") accessor h: number | undefined;
  /** How `h` is used: "auto", "exact" or "atLeast". */
  @field @hasType("string") accessor hRule: string | undefined;
  @field @hasType("string") accessor wrap: string | undefined;
  /** The distance to the text around the frame. */
  @field @hasType("number") accessor hSpace: number | undefined;
  @field @hasType("number") accessor vSpace: number | undefined;
  @field @hasType("string") accessor dropCap: string | undefined;
  @field @hasType("number") accessor dropCapLineHeight: number | undefined;
  @field @hasType("boolean") accessor anchorLock: boolean | undefined;
}

export type FrameSettings = Partial<Pick<ParagraphFrameProps, (typeof frameKeys)[number] | "hSpace">>;

/** The properties of a frame. Adjacent paragraphs that have the same values for all of them share one frame. */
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
