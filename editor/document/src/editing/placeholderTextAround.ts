import type { TypedElement } from "@zorvy/xsd-types";
import {
  importRunProperties,
  type ModelTreeNode,
  nodesBetween,
  Range,
  type RunProps,
  removeBreaks,
  TextIdentity,
  type Wrapper,
} from "@zorvy/zizove";
import { cursorAfter, cursorBefore } from "../positions/positions.ts";
import { type ControlContent, controlContentsAround } from "./controlsAround.ts";

interface Prompt {
  readonly range: Range;
  readonly control: Wrapper;
}

/** Returns the placeholder text of a content control if `text` belongs to it. Typing replaces it. */
export function placeholderTextAround(text: ModelTreeNode): Range | undefined {
  return findPrompt(text)?.range;
}

/**
 * Returns the direct formatting for text that replaces placeholder text: that which the content control defines,
 * otherwise that of the placeholder text without its colour. Returns `undefined` for other text.
 */
export function placeholderReplacementProps(text: ModelTreeNode, promptProps: RunProps): RunProps | undefined {
  const placeholder = findPrompt(text);
  if (!placeholder) return undefined;
  const { rPr } = placeholder.control.element.sdtPr as { rPr?: TypedElement };
  if (rPr) return importRunProperties(rPr);
  const { color, ...props } = promptProps;
  return props;
}

function findPrompt(text: ModelTreeNode): Prompt | undefined {
  return controlContentsAround(text).map(promptOf).find(Boolean);
}

/** The placeholder text is displayed as long as the content control contains nothing else. */
function promptOf({ control, from, to }: ControlContent): Prompt | undefined {
  const { element, text } = control;
  if (!text || !isOn(element.sdtPr)) return undefined;
  const texts = [...nodesBetween(from, to)].filter(TextIdentity.is);
  const isUntouched = texts.every(({ del }) => !del) && texts.map(({ value }) => value).join("") === removeBreaks(text);
  return isUntouched ? { range: new Range(cursorBefore(texts[0]!), cursorAfter(texts.at(-1)!)), control } : undefined;
}

function isOn(properties: unknown): boolean {
  const { showingPlcHdr } = (properties ?? {}) as { showingPlcHdr?: { val?: boolean } };
  return showingPlcHdr !== undefined && showingPlcHdr.val !== false;
}
