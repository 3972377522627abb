import { field, hasType } from "../../common/fields.ts";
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

/** The page that a field is displayed on. */
export interface NumberedPage {
  /** The page number according to `nextPageNumber`. */
  readonly number: number;
  readonly section: SectionNode;
}

/** A field whose result the program can calculate. The last result is between the two markers. */
@ComputedFieldIdentity.identifyAndRegister
export class ComputedField extends FieldLockNode {
  /** The instruction, split into parts as in the file. Always replaced as a whole. */
  @field @hasType(["string"]) accessor _instrText: readonly string[] = [""];

  #evaluate: FieldEvaluator | undefined;

  override get instrText(): readonly string[] {
    return this._instrText;
  }
  /** The parsed instruction. Throws a `FieldParseError` if it is invalid. */
  get parsedInstr(): InstructionNode {
    return parseInstruction(this.instrText.join(""));
  }

  /**
   * Whether the field displays its last result. Otherwise its result is calculated for each page that displays the
   * field.
   */
  get isCached(): boolean {
    return true;
  }

  /**
   * Calculates the result, either for display ("render") or for updating the document ("apply"). `context` overrides
   * the field's own context, for example with page numbers.
   */
  getFieldEvaluation(context?: Partial<FieldContext>, mode: EvaluationMode = "render"): FieldEvaluation {
    this.#evaluate ??= createFieldEvaluator(this, createFieldContext(this));
    const preserveCachedFormatting = mode === "render" && !this.isCached;
    return this.#evaluate(this.instrText, context, mode, { preserveCachedFormatting });
  }

  /** Returns the result on a page, or `undefined` for a field with the same result on all pages. */
  getPageEvaluation({ number, section }: NumberedPage): FieldEvaluation | undefined {
    if (this.isCached) return undefined;
    return this.getFieldEvaluation({
      getPageNumber: () => number,
      getPageNumberStyle: () => pageNumberStyleOf(section),
    });
  }

  /** The first text node of the last result. */
  get textNode(): TextNode | undefined {
    if (!this.isAlive) return undefined;
    for (const node of nodesBetween(this, this.end)) if (TextIdentity.is(node)) return node;
    return undefined;
  }

  /** The formatting of the result: that of the last result, or else that of the paragraph mark. */
  get textStyle(): FontString | undefined {
    const { parent } = this;
    return (this.textNode ?? (ParagraphIdentity.is(parent) ? parent.glyphNode : undefined))?.renderStyle;
  }
}
