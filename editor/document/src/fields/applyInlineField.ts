import { type ComputedField, type FieldEvaluation, Range, TextIdentity, TextNode } from "@zorvy/zizove";
import { edit } from "../editing/TrackingSwitch.ts";
import { before, behind } from "../places/places.ts";
import { deleteRange } from "../typing/deleteRange.ts";
import { runPropsOf } from "../typing/insertion.ts";
import { withRunProps } from "../typing/typeText.ts";
import { createPageFieldContext, type FieldPages } from "./createPageFieldContext.ts";
import { contentOfField } from "./fieldsAround.ts";

/**
 * Works out a field that stands in a line and writes its result, within a command. The new result looks like the old
 * one. A field that can't be worked out keeps what it shows.
 */
export function applyInlineField(field: ComputedField, pages: FieldPages): FieldEvaluation {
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
    // A paragraph may begin behind the old result.
    if (last?.isSentinel) edit().addToElement(field.end, result, "prev");
    else edit().addToElement(last ?? field, result);
    if (first && last) deleteRange(new Range(before(first), behind(last)));
  }
  // Deleting them as a range would take the emptied field along.
  else for (const node of content) if (!node.isSentinel) edit().deleteElement(node);
}
