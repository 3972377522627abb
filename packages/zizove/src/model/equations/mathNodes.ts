import { field, hasType, nodeField } from "../../common/fields.ts";
import { OMathParaIdentity } from "../../common/identities.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { UnsupportedTreeNode } from "../inline/UnsupportedTreeNode.ts";
import { LocalRootNode } from "../localRoots/LocalRootNode.ts";

/** A part of an equation. Its components are its children, identified by their order. */
export abstract class MathNode extends ModelTreeNode {
  /** Determines the layout of the part. */
  abstract readonly type: string;

  /** A part of an equation counts as one character in its parent. */
  override get length(): number {
    return 1;
  }

  protected get parts(): ModelTreeNode[] {
    return [...this.stableChildren];
  }
}

/** A base with an accent above it. */
@registerNodeType
export class OMathAccentNode extends MathNode {
  static override _typeName: string | undefined = "OMathAccentNode";
  readonly type = "accent";

  /** A combining character. */
  @field accessor accentChar = "\u0302";

  get base(): ModelTreeNode | undefined {
    return this.firstChild;
  }
  get isVector(): boolean {
    return this.accentChar === "\u20D7" || this.accentChar === "\u2192";
  }
  get isHat(): boolean {
    return this.accentChar === "\u0302";
  }
  get isBar(): boolean {
    return this.accentChar === "\u0304" || this.accentChar === "\u0305";
  }
}

/** A bar above or below the base. */
@registerNodeType
export class OMathBarNode extends MathNode {
  static override _typeName: string | undefined = "OMathBarNode";
  readonly type = "bar";

  /** "top" or "bot". */
  @field accessor position = "top";

  get base(): ModelTreeNode | undefined {
    return this.firstChild;
  }
  get isOverline(): boolean {
    return this.position === "top";
  }
  get isUnderline(): boolean {
    return this.position === "bot";
  }
}

/** Groups a part of an equation. */
@registerNodeType
export class OMathBoxNode extends MathNode {
  static override _typeName: string | undefined = "OMathBoxNode";
  readonly type = "box";

  /** Whether the content has the same spacing as an operator. */
  @field accessor operatorEmulator = false;
  @field accessor noBreak = false;
  /** Whether the content is a differential, such as dx. */
  @field accessor differential = false;
  /** Whether the lines of the equation are aligned at this position. */
  @field accessor alignment = false;

  get content(): ModelTreeNode | undefined {
    return this.firstChild;
  }
}

/** Brackets around one or more elements. */
@registerNodeType
export class OMathDelimiterNode extends MathNode {
  static override _typeName: string | undefined = "OMathDelimiterNode";
  readonly type = "delimiter";

  @field accessor beginChar = "(";
  @field accessor endChar = ")";
  @field accessor separatorChar = "";
  /** Whether the brackets grow with their content. */
  @field accessor grow = true;
  @field accessor shape = "centered";

  get elements(): ModelTreeNode[] {
    return this.parts;
  }
  get isAbsoluteValue(): boolean {
    return this.beginChar === "|" && this.endChar === "|";
  }
  get isNorm(): boolean {
    return this.beginChar === "\u2016" && this.endChar === "\u2016";
  }
}

/** The content of one component of another part, such as the numerator of a fraction. */
@registerNodeType
export class OMathElementNode extends MathNode {
  static override _typeName: string | undefined = "OMathElementNode";
  readonly type = "row";

  /** The name of the component. */
  @field accessor elementType = "e";
  @field accessor argSize = 0;

  get childNodes(): ModelTreeNode[] {
    return this.parts;
  }
}

/** Equations in separate lines. */
@registerNodeType
export class OMathEqArrayNode extends MathNode {
  static override _typeName: string | undefined = "OMathEqArrayNode";
  readonly type = "eqArr";

  @field accessor baseJc = "center";
  @field accessor maxDist = false;
  @field accessor objDist = false;
  @field accessor rowSpacing = 1;
  @field accessor rowSpacingRule = 0;

  get equations(): ModelTreeNode[] {
    return this.parts;
  }
  get equationCount(): number {
    return this.childrenCount;
  }
}

@registerNodeType
export class OMathFractionNode extends MathNode {
  static override _typeName: string | undefined = "OMathFractionNode";
  readonly type = "frac";

  /** The kind of fraction: "bar" with a bar, "noBar" without, "skw" for skewed or "lin" for linear. */
  @field accessor fractionType = "bar";

  get numerator(): ModelTreeNode | undefined {
    return this.parts[0];
  }
  get denominator(): ModelTreeNode | undefined {
    return this.parts[1];
  }
  get isBarFraction(): boolean {
    return this.fractionType === "bar";
  }
  get isBinomial(): boolean {
    return this.fractionType === "noBar";
  }
}

/** A character stretched over the whole content, such as a brace. */
@registerNodeType
export class OMathGroupCharNode extends MathNode {
  static override _typeName: string | undefined = "OMathGroupCharNode";
  readonly type = "groupChr";

  @field accessor char = "\u23DF";
  /** "top" or "bot". */
  @field accessor position = "bot";
  @field accessor verticalJc = "top";

  get content(): ModelTreeNode | undefined {
    return this.firstChild;
  }
  get isOverbrace(): boolean {
    return this.position === "top" && (this.char === "\u23DE" || this.char === "\uFE37");
  }
  get isUnderbrace(): boolean {
    return this.position === "bot" && (this.char === "\u23DF" || this.char === "\uFE38");
  }
}

@registerNodeType
export class OMathMatrixNode extends MathNode {
  static override _typeName: string | undefined = "OMathMatrixNode";
  readonly type = "matrix";
  readonly delimiters = "paren";

  @field accessor baseJc = "center";
  @field accessor rowSpacing = 1;
  @field accessor columnGap = 0;

  get rows(): ModelTreeNode[][] {
    return this.parts.map((row) => (row as OMathMatrixRowNode).cells);
  }
  get rowCount(): number {
    return this.childrenCount;
  }
  get columnCount(): number {
    return this.firstChild?.childrenCount ?? 0;
  }
}

@registerNodeType
export class OMathMatrixRowNode extends MathNode {
  static override _typeName: string | undefined = "OMathMatrixRowNode";
  readonly type = "matrixRow";

  get cells(): ModelTreeNode[] {
    return this.parts;
  }
}

/** Takes up the space of its content, or a part of it, without necessarily displaying it. */
@registerNodeType
export class OMathPhantomNode extends MathNode {
  static override _typeName: string | undefined = "OMathPhantomNode";
  readonly type = "phantom";

  @field accessor show = false;
  @field accessor zeroWidth = false;
  @field accessor zeroAscent = false;
  @field accessor zeroDescent = false;
  @field accessor transparent = true;

  get content(): ModelTreeNode | undefined {
    return this.firstChild;
  }
  get isHorizontalPhantom(): boolean {
    return !this.zeroWidth && this.zeroAscent && this.zeroDescent;
  }
  get isVerticalPhantom(): boolean {
    return this.zeroWidth && !this.zeroAscent && !this.zeroDescent;
  }
}

/** A root. The degree is a child even if it is hidden. */
@registerNodeType
export class OMathRadicalNode extends MathNode {
  static override _typeName: string | undefined = "OMathRadicalNode";

  @field accessor degreeHide = true;

  get type(): string {
    return this.degreeHide ? "sqrt" : "root";
  }
  get degree(): ModelTreeNode | undefined {
    return this.parts[0];
  }
  get base(): ModelTreeNode | undefined {
    return this.parts[1];
  }
  get isSquareRoot(): boolean {
    return this.degreeHide;
  }
}

/** A base with a subscript, a superscript or both. The children are the base, the subscript and the superscript. */
@registerNodeType
export class OMathScriptNode extends MathNode {
  static override _typeName: string | undefined = "OMathScriptNode";

  @field accessor type: "sup" | "sub" | "subsup" = "sup";

  get base(): ModelTreeNode | undefined {
    return this.firstChild;
  }
  get subscript(): ModelTreeNode | undefined {
    return this.type === "sup" ? undefined : this.parts[1];
  }
  get superscript(): ModelTreeNode | undefined {
    return this.type === "sub" ? undefined : this.parts.at(-1);
  }
}

/** Letters, digits and symbols. */
@registerNodeType
export class OMathTextNode extends MathNode {
  static override _typeName: string | undefined = "OMathTextNode";
  readonly type = "text";

  @field accessor value = "";
  /** The font size in pixels. */
  @field @hasType("number") accessor fontSize: number | undefined;
  @field @hasType("boolean") accessor bold: boolean | undefined;
  /** "p" for plain, "i" for italic, "b" for bold or "bi" for both. */
  @field @hasType("string") accessor mathStyle: string | undefined;
}

/** A whole equation. */
@registerNodeType
export class OMathNode extends LocalRootNode {
  static override _typeName: string | undefined = "OMathNode";
  readonly type = "row";

  get childNodes(): ModelTreeNode[] {
    return [...this.stableChildren];
  }
}

/**
 * An equation in a paragraph whose parts are known. `formula` is only used for display. The equation is edited and
 * saved like other unsupported content.
 */
@OMathParaIdentity.identifyAndRegister
export class OMathParaNode extends UnsupportedTreeNode {
  @nodeField(() => OMathNode) accessor formula!: OMathNode;
}
