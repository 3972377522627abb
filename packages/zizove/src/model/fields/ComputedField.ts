import { field, holds } from "../../common/fields.ts";
import { ComputedFieldIdentity, ParagraphIdentity, TextIdentity } from "../../common/identities.ts";
import { nodesBetween } from "../../common/walk.ts";
import type { FontString } from "../fonts/FontString.ts";
import type { TextNode } from "../inline/TextNode.ts";
import type { SectionNode } from "../sections/SectionNode.ts";
import { createFieldContext, pageNumberStyleOf } from "./createFieldContext.ts";
import { createFieldEvaluator, type EvaluationMode, type FieldEvaluator } from "./createFieldEvaluator.ts";
import type { FieldEvaluation } from "./evaluateInstruction.ts";
import type { FieldContext } from "./FieldContext.ts";
import { FieldLockNode } from "./FieldLockNode.ts";
import type { InstructionNode } from "./FieldSyntax.ts";
import { parseInstruction } from "./parseInstruction.ts";

/** A page, to a field that is shown on it. */
export interface NumberedPage {
  /** As `nextPageNumber` counts the pages. */
  readonly number: number;
  readonly section: SectionNode;
}

/** A field whose result the program can work out. What stands between its two ends is the result that it had last. */
@ComputedFieldIdentity.identifyAndRegister
export class ComputedField extends FieldLockNode {
  /** The instruction, in the pieces that the file has it in. It is replaced whole. */
  @field @holds(["string"]) accessor _instrText: readonly string[] = [""];

  #evaluate: FieldEvaluator | undefined;

  override get instrText(): readonly string[] {
    return this._instrText;
  }
  /** Throws a `FieldParseError` where the instruction can't be read. */
  get parsedInstr(): InstructionNode {
    return parseInstruction(this.instrText.join(""));
  }

  /** Whether the field shows its last result; else it is worked out for each page on which it stands. */
  get isCached(): boolean {
    return true;
  }

  /**
   * Works out the result, to be shown or ("apply") to be written into the document. `context` is what the caller knows
   * better than the field, such as the pages.
   */
  getFieldEvaluation(context?: Partial<FieldContext>, mode: EvaluationMode = "render"): FieldEvaluation {
    this.#evaluate ??= createFieldEvaluator(this, createFieldContext(this));
    const preserveCachedFormatting = mode === "render" && !this.isCached;
    return this.#evaluate(this.instrText, context, mode, { preserveCachedFormatting });
  }

  /** The result on one page. Nothing for a field that shows the same on all. */
  getPageEvaluation({ number, section }: NumberedPage): FieldEvaluation | undefined {
    if (this.isCached) return undefined;
    return this.getFieldEvaluation({
      getPageNumber: () => number,
      getPageNumberStyle: () => pageNumberStyleOf(section),
    });
  }

  /** The first text of the last result. */
  get textNode(): TextNode | undefined {
    if (!this.isAlive) return undefined;
    for (const node of nodesBetween(this, this.end)) if (TextIdentity.is(node)) return node;
    return undefined;
  }

  /** How the result is drawn: like the last one, or else like the end of the paragraph. */
  get textStyle(): FontString | undefined {
    const { parent } = this;
    return (this.textNode ?? (ParagraphIdentity.is(parent) ? parent.glyphNode : undefined))?.renderStyle;
  }
}
