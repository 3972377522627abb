import { compareStructural } from "@zorvy/signals";
import type { TypedElement } from "@zorvy/xsd-types";
import type { RevisionsTransformer } from "../../revisions/RevisionsTransformer.ts";
import { foldFields } from "./foldFields.ts";

const BREAK = "instructionBreak";

/**
 * The instruction of a field can go on over several paragraphs, which other programs show as one: the text before the field, its
 * result, and the text behind that. So they are read into one. Where one ended, an element among the runs of the instruction
 * remembers it, and a save parts them there again.
 */
export function joinInstructionParagraphs(blocks: readonly TypedElement[]): readonly TypedElement[] {
  const joined: TypedElement[] = [];
  for (let index = 0; index < blocks.length; index++) {
    let block = blocks[index]!;
    let { depth } = passFields(block, 0);
    while (depth > 0) {
      const result = findResult(blocks, index, depth);
      if (!result) break;
      const parts = [block, ...blocks.slice(index + 1, result.index + 1)];
      const whole = parts.reduce((left, right) => ({
        ...right,
        children: joinElements(left.children ?? [], breakBehind(left), right.children ?? []),
      }));
      if (!hasWholeInstructions(whole.children!)) break;
      block = whole;
      ({ index, depth } = result);
    }
    joined.push(block);
  }
  return joined.length < blocks.length ? joined : blocks;
}

/** Parts what was written for a paragraph where it had been several. Other blocks stay as they are. */
export function splitInstructionParagraphs(block: TypedElement, ids: RevisionsTransformer): readonly TypedElement[] {
  const { __tag, children = [] } = block;
  if (__tag !== "p" || !children.some(hasBreak)) return [block];
  const breaks: TypedElement[] = [];
  return split(children, breaks, ids).map((part, index) => ({ ...(breaks[index] ?? block), children: part }));
}

function hasBreak(element: TypedElement): boolean {
  return element.__tag === BREAK || Boolean(element.children?.some(hasBreak));
}

/** The control around the paragraphs is that of the one that they become. */
function breakBehind({ _id, children, __tags, ...__paragraph }: TypedElement): TypedElement {
  return { __tag: BREAK, __paragraph };
}

/** The paragraph in which the result of a field begins, and how deep in an instruction that one ends itself. */
function findResult(
  blocks: readonly TypedElement[],
  start: number,
  depth: number,
): { index: number; depth: number } | undefined {
  for (let index = start + 1; index < blocks.length && canJoin(blocks[index - 1]!, blocks[index]!); index++) {
    const passed = passFields(blocks[index]!, depth);
    if (passed.hasResult) return { index, depth: passed.depth };
    if (!passed.depth) return undefined;
    depth = passed.depth;
  }
  return undefined;
}

/** Follows the marks of fields through a paragraph. The depth counts the fields whose instruction goes on; 0 is ordinary text. */
function passFields({ children = [] }: TypedElement, depth: number): { depth: number; hasResult: boolean } {
  let hasResult = false;
  for (const element of children) {
    if (isChange(element)) {
      const passed = passFields(element, depth);
      depth = passed.depth;
      hasResult ||= passed.hasResult;
    }
    if (element.__tag !== "r") continue;
    for (const { fldCharType } of element.children!) {
      if (!fldCharType || (fldCharType === "separate" && depth !== 1)) continue;
      if (depth === 1 && fldCharType !== "begin") hasResult = true;
      depth = fldCharType === "begin" ? depth + 1 : Math.max(0, depth - 1);
    }
  }
  return { depth, hasResult };
}

function isChange({ __type }: TypedElement): boolean {
  return __type === "w:CT_RunTrackChange";
}

/** Joins the elements of two paragraphs. A tracked change that each has a part of becomes one again. */
function joinElements(
  left: readonly TypedElement[],
  end: TypedElement,
  right: readonly TypedElement[],
): TypedElement[] {
  const [last, first] = [left.at(-1), right[0]];
  const isOneChange =
    last && first && isChange(last) && (["__tag", "author", "date"] as const).every((key) => last[key] === first[key]);
  if (!isOneChange) return [...left, end, ...right];
  const children = joinElements(last.children!, end, first.children!);
  return [...left.slice(0, -1), { ...last, children }, ...right.slice(1)];
}

/** Whether each place where a paragraph ended lies in an instruction that is read as one. */
function hasWholeInstructions(elements: readonly TypedElement[]): boolean {
  return foldFields(elements).every(
    ({ __tag, __runs, __isCutOff, children }) =>
      __tag !== BREAK &&
      !(__isCutOff && (__runs as TypedElement[]).some(hasBreak)) &&
      (!children?.some(hasBreak) || hasWholeInstructions(children)),
  );
}

/** What ends a section, or has a tracked change itself, stays a paragraph. */
function canJoin({ __tag, pPr, __tags }: TypedElement, next: TypedElement): boolean {
  const { sectPr, pPrChange, rPr } = (pPr ?? {}) as TypedElement;
  const { ins, del } = (rPr ?? {}) as TypedElement;
  const hasMore = sectPr || pPrChange || ins || del;
  return __tag === "p" && next.__tag === "p" && !hasMore && compareStructural(__tags, next.__tags);
}

function split(elements: readonly TypedElement[], breaks: TypedElement[], ids: RevisionsTransformer): TypedElement[][] {
  const parts: TypedElement[][] = [[]];
  for (const element of elements) {
    if (element.__tag === BREAK) {
      breaks.push(element.__paragraph as TypedElement);
      parts.push([]);
    } else if (hasBreak(element)) {
      // A field that was deleted stands in one tracked change, and each paragraph needs its own.
      const [first, ...others] = split(element.children!, breaks, ids);
      parts.at(-1)!.push({ ...element, children: first });
      parts.push(...others.map((children) => [{ ...element, id: ids.nextId(), children }]));
    } else parts.at(-1)!.push(element);
  }
  return parts;
}
