import type { TypedElement } from "@zorvy/xsd-types";

/**
 * A field marker that has been moved out of its run. It is a sibling of the runs, and contains them unchanged. A
 * "begin" marker contains everything up to the result of the field, so that the whole instruction is preserved,
 * including nested fields.
 */
export interface FieldMark extends TypedElement {
  readonly fldCharType: "begin" | "end";
  readonly __runs: TypedElement[];
  /** Whether the instruction continues in another paragraph, or is only partly within a revision. */
  readonly __isCutOff?: true;
}

interface Instruction {
  readonly mark: TypedElement;
  readonly runs: TypedElement[];
  /** The number of fields that have started but not ended. */
  depth: number;
}

/** Moves the field markers out of a list of runs. Returns the same list if it has none. */
export function extractFieldMarks(elements: readonly TypedElement[]): readonly TypedElement[] {
  return elements.some(hasMark) ? fold(joinSeparators(elements)) : elements;
}

/**
 * Other programs write the separator after an inserted or deleted instruction outside the revision. It is moved
 * into the change, so that the whole field belongs to it, and no marker remains after the change is undone.
 */
function joinSeparators(elements: readonly TypedElement[]): TypedElement[] {
  const joined: TypedElement[] = [];
  for (const element of elements) {
    const before = joined.at(-1);
    if (before && isSeparator(element) && isChangeWithOpenInstruction(before)) {
      joined[joined.length - 1] = { ...before, children: [...before.children!, element] };
    } else joined.push(element);
  }
  return joined;
}

function isSeparator({ __tag, children }: TypedElement): boolean {
  return __tag === "r" && children!.length === 1 && children![0]!.fldCharType === "separate";
}

function isChangeWithOpenInstruction({ __type, children }: TypedElement): boolean {
  return __type === "w:CT_RunTrackChange" && fold(children!).at(-1)?.__isCutOff === true;
}

function hasMark({ __tag, children }: TypedElement): boolean {
  return __tag === "r" && children!.some(isMark);
}

function isMark({ __tag }: TypedElement): boolean {
  return __tag === "fldChar";
}

function fold(elements: readonly TypedElement[]): TypedElement[] {
  const folded: TypedElement[] = [];
  let instruction: Instruction | undefined;
  const put = (element: TypedElement | undefined) => {
    if (element) (instruction?.runs ?? folded).push(element);
  };
  const finish = (isCutOff = false) => {
    const { mark, runs } = instruction!;
    instruction = undefined;
    put({ ...mark, __runs: runs, ...(isCutOff && { __isCutOff: true }) });
  };

  for (const element of elements) {
    // These markers are kept as nodes. Within an instruction, they would be deleted with the field, and the other
    // marker of the pair would remain. Form fields contain the start markers of their bookmarks.
    if (isCommentMark(element) || element.__tag === "bookmarkStart" || element.__tag === "bookmarkEnd") {
      folded.push(element);
      continue;
    }
    if (element.__tag !== "r") {
      if (instruction && !isWhole(element)) finish(true);
      put(element);
      continue;
    }
    const children = element.children!;
    let start = 0;
    for (const [index, mark] of children.entries()) {
      if (!isMark(mark)) continue;
      const type = mark.fldCharType;
      if (type === "begin") {
        if (instruction) instruction.depth++;
        else {
          put(part(element, start, index));
          instruction = { mark, runs: [], depth: 1 };
          start = index;
        }
      } else if (type === "separate") {
        if (instruction?.depth !== 1) continue;
        put(part(element, start, index + 1));
        finish();
        start = index + 1;
      } else if (!instruction || --instruction.depth === 0) {
        put(part(element, start, index));
        // A field without a result ends at the end of its instruction.
        if (instruction) finish();
        put({ ...mark, __runs: [part(element, index, index + 1)!] });
        start = index + 1;
      }
    }
    put(part(element, start, children.length));
  }
  if (instruction) finish(true);
  return folded;
}

function isCommentMark({ __tag, children }: TypedElement): boolean {
  return __tag!.startsWith("comment") || (__tag === "r" && children![0]?.__tag === "commentReference");
}

/** Returns a copy of a run with some of its children, or `undefined` if there are none. */
function part(run: TypedElement, start: number, end: number): TypedElement | undefined {
  const children = run.children!;
  if (start === 0 && end === children.length) return run;
  return start < end ? { ...run, children: children.slice(start, end) } : undefined;
}

/** Whether an element contains only complete fields, and no markers of a surrounding field. */
function isWhole(element: TypedElement): boolean {
  let depth = 0;
  const check = (child: TypedElement): boolean => {
    if (!isMark(child)) return !child.children || child.children.every(check);
    if (child.fldCharType === "begin") depth++;
    else if (child.fldCharType === "end") return depth-- > 0;
    return depth > 0;
  };
  return check(element) && depth === 0;
}
