import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType, nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { revisionableArray } from "../revisions/revisionable.ts";
import { NumberingProps } from "./NumberingProps.ts";
import { ParagraphBorders } from "./ParagraphBorders.ts";
import { ParagraphFrameProps } from "./ParagraphFrameProps.ts";
import { ShadingStyle } from "./ShadingStyle.ts";
import type { TabStop } from "./TabStop.ts";

/** Indentation in pixels. Members that end in `Chars` are in hundredths of a character, and are kept as in the file. */
export interface Indentation {
  start?: number;
  end?: number;
  /** The first-line indent, negative for a hanging indent. */
  firstLineHanging?: number;
  startChars?: number;
  endChars?: number;
  leftChars?: number;
  rightChars?: number;
  firstLineChars?: number;
  hangingChars?: number;
}

const indentationType = {
  start: "number",
  end: "number",
  firstLineHanging: "number",
  startChars: "number",
  endChars: "number",
  leftChars: "number",
  rightChars: "number",
  firstLineChars: "number",
  hangingChars: "number",
} as const;

export interface ParagraphSpacing {
  /** The space above and below the paragraph in pixels. */
  before?: number;
  after?: number;
  /** The space above and below the paragraph in hundredths of a line, kept as in the file. */
  beforeLines?: number;
  afterLines?: number;
  beforeAutospacing?: boolean;
  afterAutospacing?: boolean;
  /** The line spacing: in sixteenths of a line if the rule is "auto", otherwise in pixels. */
  line?: number;
  lineRule?: "auto" | "exact" | "atLeast";
  /** Lines on a baseline grid, or with leading in proportion to the text. Never stored in files. */
  lineLayout?: { type: "fixed-baseline"; baselineStep: number } | { type: "proportional-leading"; multiplier: number };
}

const spacingType = {
  before: "number",
  after: "number",
  beforeLines: "number",
  afterLines: "number",
  beforeAutospacing: "boolean",
  afterAutospacing: "boolean",
  line: "number",
  lineRule: "string",
  lineLayout: { type: "string", baselineStep: "number", multiplier: "number" },
} as const;

/** Paragraph formatting. Missing members are inherited from the styles. */
@registerNodeType
export class ParagraphStylingProps extends BasedNode {
  static override _typeName: string | undefined = "ParagraphStylingProps";

  @field @hasType("string") accessor styleId: string | undefined;
  @field @hasType(indentationType) accessor ind: Indentation | undefined;
  /** The alignment: "start", "center", "end", "both" and other values from files. */
  @field @hasType("string") accessor jc: string | undefined;
  /** Whether all lines are kept on one page. */
  @field @hasType("boolean") accessor keepLines: boolean | undefined;
  /** Whether the paragraph is kept on the same page as the next one. */
  @field @hasType("boolean") accessor keepNext: boolean | undefined;
  /** Whether the paragraph starts on a new page. */
  @field @hasType("boolean") accessor pageBreakBefore: boolean | undefined;
  /** Whether to avoid a single line of the paragraph at the top or bottom of a page. */
  @field @hasType("boolean") accessor widowControl: boolean | undefined;
  /** Whether to remove the space between paragraphs of the same style. */
  @field @hasType("boolean") accessor contextualSpacing: boolean | undefined;
  @field @hasType(spacingType) accessor spacing: ParagraphSpacing | undefined;
  @field @hasType("string") accessor textDirection: string | undefined;
  /** The vertical alignment of characters of different heights in a line. */
  @field @hasType("string") accessor textAlignment: string | undefined;
  /** Whether words can be broken at the end of a line. */
  @field @hasType("boolean") accessor wordWrap: boolean | undefined;
  /** The outline level, starting at 0. */
  @field @hasType("number") accessor outlineLvl: number | undefined;
  @revisionableArray @hasType([{ val: "string", pos: "number", leader: "string" }]) accessor tabs:
    | TabStop[]
    | undefined;
  @nodeField(() => ShadingStyle) accessor shd: ShadingStyle | undefined;
  @nodeField(() => ParagraphBorders) accessor pBdr: ParagraphBorders | undefined;
  @nodeField(() => NumberingProps) accessor numPr: NumberingProps | undefined;
  @nodeField(() => ParagraphFrameProps) accessor framePr: ParagraphFrameProps | undefined;
}
