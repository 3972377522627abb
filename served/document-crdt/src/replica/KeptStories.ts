import { type NodeRef, type TreeInstruction, TreeOp, type Update } from "@zorvy/document-editor/editing";
import { eventOf } from "@zorvy/egwalker";
import { modelNodeRegistry, type Snapshot, valueAt } from "@zorvy/zizove";
import { isStory } from "./classifySnapshot.ts";
import { TableColumns } from "./TableColumns.ts";

/**
 * Sees to it that a header or a footer stays for the words that others have written there when whoever has made it undoes that. All pages
 * that have the same events come to the same.
 */
export class KeptStories {
  /** By their relationships: the headers and footers that users have made, and what has put each into the document and on its pages. */
  readonly #made = new Map<string, { readonly id: NodeRef; readonly updates: Update[] }>();
  /** The events that have put them back, with their stories. */
  readonly #kept = new Map<string, NodeRef>();

  /** Has to be told of each instruction. */
  note(instruction: TreeInstruction, opId: string): void {
    if (instruction[0] !== TreeOp.Update) return;
    const [, , path, value] = instruction;
    const { content } = Object(value) as Snapshot;
    if (path[0] === "rels" && isStory(content) && isEmpty(content)) {
      this.#made.set(path.at(-1)!, { id: content._id, updates: [instruction] });
      if (TableColumns.isFitting(opId)) this.#kept.set(eventOf(opId), content._id);
    } else if (typeof value === "string") this.#made.get(value)?.updates.push(instruction);
  }

  /** Returns the events that have put back those that have no words any more. */
  findNeedless(hasWords: (story: NodeRef) => boolean): string[] {
    return [...this.#kept].flatMap(([event, story]) => (hasWords(story) ? [] : event));
  }

  /** Returns what puts back those that are gone, though they have words. */
  findMisfits(hasWords: (story: NodeRef) => boolean): TreeInstruction[] {
    return [...this.#made.values()].flatMap(({ id, updates: [relation, ...uses] }) => {
      if (!isFree(relation!) || !hasWords(id)) return [];
      const free = uses.filter(isFree);
      return free.length ? [relation!, ...free] : [];
    });
  }
}

function isEmpty({ children = [] }: Snapshot): boolean {
  return children.length === 1 && !children[0].children?.length;
}

/** Whether nothing stands where an update has put something. */
function isFree([, id, path]: Update): boolean {
  const node = modelNodeRegistry.get(id);
  return node?.hasRoot === true && valueAt(node, path) === undefined;
}
