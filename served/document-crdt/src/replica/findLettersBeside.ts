import type { TypedLetters } from "@zorvy/egwalker";
import { groupBy } from "@zorvy/utils";
import { modelNodeRegistry, TextIdentity } from "@zorvy/zizove";
import { classifySnapshot } from "./classifySnapshot.ts";

type Letters = readonly TypedLetters[];

/**
 * Returns own letters with those that others have typed right beside them, for each place. What nobody sees parts nothing, nor does what
 * somebody proposes to remove, nor these spaces.
 */
export function findLettersBeside(own: Letters, others: Letters, spaces: Letters = []): Letters[] {
  const lettersIn = groupBy([...own, ...others, ...spaces], ({ id }) => id);
  const parents = new Set(Array.from(lettersIn.keys(), (id) => modelNodeRegistry.get(id)?.parent));
  const isOwn = new Set(own);
  const found: Letters[] = [];
  let beside: TypedLetters[] = [];
  const end = () => {
    const ownCount = beside.filter((letters) => isOwn.has(letters)).length;
    if (ownCount && ownCount < beside.length) found.push(beside);
    beside = [];
  };
  for (const node of [...parents].flatMap((parent) => (parent ? [...parent.children, undefined] : []))) {
    if (!TextIdentity.is(node)) {
      if (!node || !classifySnapshot({ _typeName: node._typeName }).isMark) end();
      continue;
    }
    if (node.del) continue;
    let at = 0;
    for (const letters of (lettersIn.get(node._id) ?? []).sort((a, b) => a.index - b.index)) {
      if (letters.index > at) end();
      if (!spaces.includes(letters)) beside.push(letters);
      at = letters.index + letters.text.length;
    }
    if (at < node.length) end();
  }
  return found;
}
