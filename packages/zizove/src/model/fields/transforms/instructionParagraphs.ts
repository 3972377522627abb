import { compareStructural } from "@zorvy/signals";
import type { TypedElement } from "@zorvy/xsd-types";
import type { RevisionsTransformer } from "../../revisions/RevisionsTransformer.ts";
import { extractFieldMarks } from "./extractFieldMarks.ts";

const BREAK = "instructionBreak";

/**
 * Joins paragraphs that contain a single field instruction. Other programs display these as one paragraph: the text
 * before the field, its result, and the text after it. An element within the instruction marks each former paragraph
 * end, so that a save can split the paragraph there again.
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
        children: joinElements(left.children ?? [], breakBetween(left, right), right.children ?? []),
      }));
      if (!hasWholeInstructions(whole.children!)) break;
      block = whole;
      ({ index, depth } = result);
    }
    joined.push(block);
  }
  return joined.length < blocks.length ? joined : blocks;
}

/** Splits a written paragraph where `joinInstructionParagraphs` has joined several. Returns other blocks unchanged. */
export function splitInstructionParagraphs(block: TypedElement, ids: RevisionsTransformer): readonly TypedElement[] {
  const { __tag, children = [] } = block;
  if (__tag !== "p" || !children.some(hasBreak)) return [block];
  const breaks: TypedElement[] = [];
  return split(children, breaks, ids).map((part, index) => ({
    ...((breaks[index]?.__paragraph as TypedElement | undefined) ?? block),
    children: part,
  }));
}

function hasBreak(element: TypedElement): boolean {
  return element.__tag === BREAK || Boolean(element.children?.some(hasBreak));
}

/**
 * The content control around the paragraphs is kept with the joined paragraph. A paragraph mark that was inserted or
 * deleted together with the instruction doesn't count as a separate change: it is only written if the instruction still
 * has the change.
 */
function breakBetween(left: TypedElement, right: TypedElement): TypedElement {
  const { _id, children, __tags, ...__paragraph } = left;
  const changes = changesAcross(left, right);
  const { rPr, ...pPr } = (__paragraph.pPr ?? {}) as TypedElement;
  if (!changes.some((change) => isSameChange(change, markOf(left, change.__tag!)))) {
    return { __tag: BREAK, __paragraph, ...(changes.length && { __isUnmarked: true }) };
  }
  const mark = { ...(rPr as TypedElement) };
  for (const { __tag } of changes) delete mark[__tag!];
  return { __tag: BREAK, __paragraph: { ...__paragraph, pPr: { ...pPr, rPr: mark } } };
}

/** Returns the revisions that continue from one paragraph into the next, outermost first. */
function changesAcross({ children: left }: TypedElement, { children: right }: TypedElement): TypedElement[] {
  const [last, first] = [left?.at(-1), right?.[0]];
  return last && first && isChange(last) && isSameChange(last, first) ? [last, ...changesAcross(last, first)] : [];
}

function isSameChange(change: TypedElement, other: TypedElement | undefined): boolean {
  return (["__tag", "author", "date"] as const).every((key) => change[key] === other?.[key]);
}

/** Returns the element that marks the insertion or deletion of a paragraph mark. */
function markOf({ pPr }: TypedElement, tag: string): TypedElement | undefined {
  const { rPr } = (pPr ?? {}) as { rPr?: TypedElement };
  return rPr?.[tag] as TypedElement | undefined;
}

/** Adds the surrounding revision to the paragraph mark, unless they were separate in the original file. */
function markWith(end: TypedElement, { __tag, author, date }: TypedElement, ids: RevisionsTransformer): TypedElement {
  if (end.__isUnmarked) return end;
  const paragraph = end.__paragraph as TypedElement;
  const pPr = (paragraph.pPr ?? { __type: "w:CT_PPr", __tag: "pPr" }) as TypedElement;
  const rPr = (pPr.rPr ?? { __type: "w:CT_ParaRPr", __tag: "rPr", children: [] }) as TypedElement;
  const mark: TypedElement = { __type: "w:CT_TrackChange", __tag, id: ids.nextId(), author, date };
  return { ...end, __paragraph: { ...paragraph, pPr: { ...pPr, rPr: { ...rPr, [__tag!]: mark } } } };
}

/**
 * Returns the index of the paragraph in which the result of a field starts, and the instruction depth at the end of
 * that paragraph.
 */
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

/**
 * Follows the field markers in a paragraph. The depth is the number of fields whose instruction continues; 0 means
 * ordinary text.
 */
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

/** Joins the elements of two paragraphs. The two parts of a revision are joined, too. */
function joinElements(
  left: readonly TypedElement[],
  end: TypedElement,
  right: readonly TypedElement[],
): TypedElement[] {
  const [last, first] = [left.at(-1), right[0]];
  if (!last || !first || !isChange(last) || !isSameChange(last, first)) return [...left, end, ...right];
  const children = joinElements(last.children!, end, first.children!);
  return [...left.slice(0, -1), { ...last, children }, ...right.slice(1)];
}

/** Whether all former paragraph ends are within complete instructions. */
function hasWholeInstructions(elements: readonly TypedElement[]): boolean {
  return extractFieldMarks(elements).every(
    ({ __tag, __runs, __isCutOff, children }) =>
      __tag !== BREAK &&
      !(__isCutOff && (__runs as TypedElement[]).some(hasBreak)) &&
      (!children?.some(hasBreak) || hasWholeInstructions(children)),
  );
}

/** A paragraph that ends a section, or that has its own revision, can't be joined. */
function canJoin(block: TypedElement, next: TypedElement): boolean {
  const { __tag, pPr, __tags } = block;
  const { sectPr, pPrChange } = (pPr ?? {}) as TypedElement;
  const changes = changesAcross(block, next);
  const isOwn = (mark: TypedElement | undefined) => mark && !changes.some((change) => isSameChange(change, mark));
  const hasMore = sectPr || pPrChange || isOwn(markOf(block, "ins")) || isOwn(markOf(block, "del"));
  return __tag === "p" && next.__tag === "p" && !hasMore && compareStructural(__tags, next.__tags);
}

function split(elements: readonly TypedElement[], breaks: TypedElement[], ids: RevisionsTransformer): TypedElement[][] {
  const parts: TypedElement[][] = [[]];
  for (const element of elements) {
    if (element.__tag === BREAK) {
      breaks.push(element);
      parts.push([]);
    } else if (hasBreak(element)) {
      // A deleted field is within a single revision, but each paragraph needs its own.
      const inside: TypedElement[] = [];
      const [first, ...others] = split(element.children!, inside, ids);
      breaks.push(...inside.map((end) => (isChange(element) ? markWith(end, element, ids) : end)));
      parts.at(-1)!.push({ ...element, children: first });
      parts.push(...others.map((children) => [{ ...element, id: ids.nextId(), children }]));
    } else parts.at(-1)!.push(element);
  }
  return parts;
}
