import { type DocumentNode, TextIdentity } from "@zorvy/zizove";

const INSERTED = "InsRevisionNode";
const STRUCK = "DelRevisionNode";
const FORMATTED = "ChangeRevisionNode";

/** Each letter with each kind of tracked change that it bears, and the id of that. */
type Marks = ReadonlyMap<string, string>;

export function marksOf({ revisions }: DocumentNode): Marks {
  const marks = Array.from(revisions.revisions, ([, revision]) => {
    const node = revision.getTreeNode();
    const kind = revision.date ? revision._typeName : `${revision._typeName} of nobody`;
    return TextIdentity.is(node) ? Array.from(node.value, (letter) => [`${letter} ${kind}`, revision.id] as const) : [];
  });
  return new Map(marks.flat());
}

/** Knows which letters of a text that several users edit may be marked as inserted or deleted in the end, and which have to be. */
export class MarkAccount {
  readonly #givenBy = new Map<string, string[]>();
  readonly #takenBy = new Map<string, string[]>();
  /** Who changes something that is marked already may have marked it as well. */
  readonly #renewedBy = new Map<string, string[]>();
  /** Who rejects a proposal may leave the words that it has replaced to others. They are only struck out then as long as these keep theirs. */
  readonly #passedBy = new Map<string, readonly string[]>();
  readonly #undone = new Set<string>();
  /** By the marks of typed letters, the insertions that they were a part of at first. */
  readonly #insertions = new Map<string, string>();
  /** The text in which each step was made. */
  readonly #texts = new Map<string, string>();

  /** What a step has done to the marks that its author sees in the text. */
  note(step: string, text: string, before: Marks, after: Marks, isRejecting: boolean): void {
    this.#texts.set(step, text);
    for (const mark of new Set([...before.keys(), ...after.keys()])) {
      const [had, has] = [before.get(mark), after.get(mark)];
      if (had === has) continue;
      if (has && mark.endsWith(INSERTED) && !this.#insertions.has(mark)) this.#insertions.set(mark, has);
      const by = had === undefined ? this.#givenBy : has === undefined ? this.#takenBy : this.#renewedBy;
      by.set(mark, [...(by.get(mark) ?? []), step]);
      if (by === this.#renewedBy && isRejecting && mark.endsWith(STRUCK))
        this.#passedBy.set(mark, [...(this.#passedBy.get(mark) ?? []), step]);
    }
  }

  /** The step is undone, or done again. */
  toggle(step: string): void {
    if (!this.#undone.delete(step)) this.#undone.add(step);
  }

  /**
   * The marks that nobody has made, or that are gone though nobody has accepted or rejected them. What is typed into an insertion while
   * another user formats that gets the format with its mark. So does what comes back beside words that were marked while it was gone, and what is
   * typed between such words into an insertion that another user rejects. Spaces tell nothing: pages put them between words, and they are marked like
   * the text around them.
   */
  wrongOf(document: DocumentNode, text: string): string[] {
    const marks = marksOf(document);
    const isDone = (steps: readonly string[] = []) => steps.some((step) => !this.#undone.has(step));
    const isTyped = (mark: string) => this.#givenBy.has(`${mark[0]} ${INSERTED}`);
    const isTypedFormat = (mark: string) => isTyped(mark) && mark.endsWith(FORMATTED);
    const formats = [...this.#givenBy, ...this.#takenBy].filter(([mark]) => isTypedFormat(mark));
    const isAnyFormatted = formats.some(([, steps]) => isDone(steps));
    const settled = new Set([...this.#takenBy].map(([mark, steps]) => isDone(steps) && this.#insertions.get(mark)));
    const isLeftOver = (mark: string) => settled.has(this.#insertions.get(`${mark[0]} ${INSERTED}`));
    const mayBeMarked = (mark: string) => !isTyped(mark) || (mark.endsWith(FORMATTED) && isLeftOver(mark));
    return [...new Set([...marks.keys(), ...this.#givenBy.keys()])].filter((mark) => {
      if (mark.startsWith(" ") || !text.includes(mark[0]!) || (isAnyFormatted && isTypedFormat(mark))) return false;
      const isGiven = isDone(this.#givenBy.get(mark));
      return marks.has(mark)
        ? !isGiven && !isDone(this.#renewedBy.get(mark)) && !(mayBeMarked(mark) && this.#isBackBeside(mark, text))
        : isGiven && !isDone(this.#takenBy.get(mark)) && !isDone(this.#passedBy.get(mark));
    });
  }

  #isBackBeside(mark: string, text: string): boolean {
    const [letter, kind] = [mark[0]!, mark.slice(1)];
    const [before, behind] = text.split(letter).map((part) => [...part]);
    return [...this.#texts].some(([step, seen]) => {
      if (this.#undone.has(step) || seen.includes(letter)) return false;
      const wasThere = (other: string) => seen.includes(other);
      const around = [before!.findLast(wasThere), behind!.find(wasThere)];
      return around.some((other) => this.#givenBy.get(`${other}${kind}`)?.includes(step));
    });
  }
}
