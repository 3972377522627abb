import { type ComputedField, type FieldEvaluation, Range, TextIdentity, TextNode } from "@zorvy/zizove";
import { edit } from "../editing/TrackingSwitch.ts";
import { cursorAfter, cursorBefore } from "../positions/positions.ts";
import { deleteRange } from "../typing/deleteRange.ts";
import { runPropsOf } from "../typing/insertion.ts";
import { withRunProps } from "../typing/typeText.ts";
import { createPageFieldContext, type PageLookup } from "./createPageFieldContext.ts";
import { contentOfField } from "./fieldsAround.ts";

/**
 * Evaluates an inline field and updates its result, within a command. The result keeps its formatting. If the
 * evaluation fails, the old result stays.
 */
export function applyInlineField(field: ComputedField, pages: PageLookup): FieldEvaluation {
  const evaluation = field.getFieldEvaluation(createPageFieldContext(field, pages), "apply");
  if (evaluation.status === "success" && evaluation.result.contentShape === "inline") {
    writeResult(field, evaluation.result.nodes[0].value);
  }
  return evaluation;
}

function writeResult(field: ComputedField, text: string): void {
  const content = contentOfField(field);
  if (content.every(TextIdentity.is) && content.map(({ value }) => value).join("") === text) return;
  const [first, last] = [content[0], content.at(-1)];
  if (text) {
    const result = withRunProps(TextNode.new({ value: text }), runPropsOf(first ?? field.parent!.tail!));
    // There may be a paragraph mark after the old result.
    if (last?.isSentinel) edit().addToElement(field.end, result, "prev");
    else edit().addToElement(last ?? field, result);
    if (first && last) deleteRange(new Range(cursorBefore(first), cursorAfter(last)));
  }
  // Deleting them as a range would also delete the empty field.
  else for (const node of content) if (!node.isSentinel) edit().deleteElement(node);
}
