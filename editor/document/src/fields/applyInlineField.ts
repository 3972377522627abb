import { type ComputedField, type FieldEvaluation, Range, TextIdentity, TextNode } from "@zorvy/zizove";
import { edit } from "../editing/TrackingSwitch.ts";
import { before, behind } from "../places/places.ts";
import { runPropsOf } from "../typing/insertion.ts";
import { replaceRangeText } from "../typing/replaceRangeText.ts";
import { withRunProps } from "../typing/typeText.ts";
import { createPageFieldContext, type FieldPages } from "./createPageFieldContext.ts";
import { contentOfField } from "./fieldsAround.ts";

/**
 * Works out a field that stands in a line and writes its result, within a command. The new result looks like the old one. A field
 * that can't be worked out keeps what it shows.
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
  if (first && last && text) replaceRangeText(new Range(before(first), behind(last)), text);
  else if (text)
    edit().addToElement(field, withRunProps(TextNode.new({ value: text }), runPropsOf(field.parent!.tail!)));
  // Deleting them as a range would take the emptied field along.
  else for (const node of content) if (!node.isSentinel) edit().deleteElement(node);
}
