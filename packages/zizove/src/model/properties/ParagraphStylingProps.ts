import { BasedNode } from "../../common/BasedNode.ts";
import { field, holds, nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { revisionableArray } from "../revisions/revisionable.ts";
import { NumberingProps } from "./NumberingProps.ts";
import { ParagraphBorders } from "./ParagraphBorders.ts";
import { ParagraphFrameProps } from "./ParagraphFrameProps.ts";
import { ShadingStyle } from "./ShadingStyle.ts";
import type { TabStop } from "./TabStop.ts";

/** Indentations in pixels; those that end in `Chars` are hundredths of a character, kept as the file gives them. */
export interface Indentation {
  start?: number;
  end?: number;
  /** How far the first line is indented; negative when it hangs out to the left of the others. */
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
  /** Space above and below the paragraph in pixels. */
  before?: number;
  after?: number;
  /** Space above and below the paragraph in hundredths of a line, as the file gives it. */
  beforeLines?: number;
  afterLines?: number;
  beforeAutospacing?: boolean;
  afterAutospacing?: boolean;
  /** The distance of lines: sixteenths of a line with the rule "auto", otherwise pixels. */
  line?: number;
  lineRule?: "auto" | "exact" | "atLeast";
  /** Lines on a grid of fixed steps, or with a leading in proportion to the text. No file says this. */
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

/** How a paragraph looks. What a record doesn't say comes from the styles. */
@registerNodeType
export class ParagraphStylingProps extends BasedNode {
  static override _typeName: string | undefined = "ParagraphStylingProps";

  /** The paragraph style. */
  @field @holds("string") accessor styleId: string | undefined;
  @field @holds(indentationType) accessor ind: Indentation | undefined;
  /** The alignment: "start", "center", "end", "both" and what else files name. */
  @field @holds("string") accessor jc: string | undefined;
  /** Keep the lines on one page. */
  @field @holds("boolean") accessor keepLines: boolean | undefined;
  /** Keep the paragraph on one page with the next. */
  @field @holds("boolean") accessor keepNext: boolean | undefined;
  /** Begin a new page with the paragraph. */
  @field @holds("boolean") accessor pageBreakBefore: boolean | undefined;
  /** Leave no single line of the paragraph alone on a page. */
  @field @holds("boolean") accessor widowControl: boolean | undefined;
  /** Take away the space between paragraphs of the same style. */
  @field @holds("boolean") accessor contextualSpacing: boolean | undefined;
  @field @holds(spacingType) accessor spacing: ParagraphSpacing | undefined;
  @field @holds("string") accessor textDirection: string | undefined;
  /** How characters of different heights stand on a line. */
  @field @holds("string") accessor textAlignment: string | undefined;
  /** Words may be broken at the end of a line. */
  @field @holds("boolean") accessor wordWrap: boolean | undefined;
  /** The level in the document's outline, from 0. */
  @field @holds("number") accessor outlineLvl: number | undefined;
  @revisionableArray @holds([{ val: "string", pos: "number", leader: "string" }]) accessor tabs: TabStop[] | undefined;
  @nodeField(() => ShadingStyle) accessor shd: ShadingStyle | undefined;
  @nodeField(() => ParagraphBorders) accessor pBdr: ParagraphBorders | undefined;
  @nodeField(() => NumberingProps) accessor numPr: NumberingProps | undefined;
  @nodeField(() => ParagraphFrameProps) accessor framePr: ParagraphFrameProps | undefined;
}
