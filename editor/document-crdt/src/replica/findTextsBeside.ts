/*
 * Collects the runs of others' letters that touch own ones. Both lists are first gathered by text
 * node, then the children of each parent are walked in order, so that a run can go on from one
 * text node into the next. A gap or a node that isn't text ends a run, which only counts if it has
 * own letters too.
 */
import type { TypedLetters } from "@zorvy/egwalker";
import { type ModelTreeNode, modelNodeRegistry, TextIdentity } from "@zorvy/zizove";

type Letters = readonly TypedLetters[];

/** Returns what others have typed right beside own letters, for each place. What somebody proposes to remove parts nothing. */
export function findTextsBeside(own: Letters, others: Letters): string[] {
  const letters = new Map<string, { index: number; text: string; isOwn: boolean }[]>();
  const parents = new Set<ModelTreeNode>();
  for (const [typed, isOwn] of [[own, true] as const, [others, false] as const]) {
    for (const { id, index, text } of typed) {
      const parent = modelNodeRegistry.get(id)?.parent;
      if (!parent) continue;
      parents.add(parent);
      letters.set(id, [...(letters.get(id) ?? []), { index, text, isOwn }]);
    }
  }
  const found: string[] = [];
  for (const { children } of parents) {
    let [theirs, hasOwn] = ["", false];
    const end = () => {
      if (theirs && hasOwn) found.push(theirs);
      [theirs, hasOwn] = ["", false];
    };
    for (const node of children) {
      if (!TextIdentity.is(node)) end();
      else if (!node.del) {
        let at = 0;
        for (const { index, text, isOwn } of (letters.get(node._id) ?? []).sort((a, b) => a.index - b.index)) {
          // Letters from neither list lie between here. With own "ab" at 0, others' "cd" at 2 is
          // found, but "cd" at 3 begins a new run without own letters.
          if (index > at) end();
          if (isOwn) hasOwn = true;
          else theirs += text;
          at = index + text.length;
        }
        if (at < node.length) end();
      }
    }
    end();
  }
  return found;
}
