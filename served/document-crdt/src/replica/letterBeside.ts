import type { TextPosition } from "@zorvy/egwalker";
import { type ModelTreeNode, modelNodeRegistry, TextIdentity, type TextNode } from "@zorvy/zizove";
import { classifySnapshot } from "./classifySnapshot.ts";

type IsSkipped = (letter: TextPosition) => boolean;

export function textOf({ id }: TextPosition): TextNode {
  return modelNodeRegistry.get(id) as TextNode;
}

/** The letter in front of a place. Of texts that are to be removed, those may count as gone whose nearest letter is skipped. */
export function letterBefore({ id, index }: TextPosition, isSkipped?: IsSkipped): TextPosition | undefined {
  return index ? { id, index: index - 1 } : letterIn(id, "prevSibling", isSkipped);
}

/** The letter at a place, which may be the end of a text. */
export function letterBehind({ id, index }: TextPosition, isSkipped?: IsSkipped): TextPosition | undefined {
  return index < textOf({ id, index }).length ? { id, index } : letterIn(id, "nextSibling", isSkipped);
}

/** The nearest letter of the texts beside this one, if there is nothing in between that anybody sees. */
function letterIn(
  id: string,
  way: "prevSibling" | "nextSibling",
  isSkipped: IsSkipped = () => false,
): TextPosition | undefined {
  const { parent, [way]: next } = modelNodeRegistry.get(id)!;
  for (
    let node: ModelTreeNode | undefined = next;
    node && node !== parent!.head && node !== parent!.tail;
    node = node[way]
  ) {
    if (TextIdentity.is(node)) {
      const letter = { id: node._id, index: way === "nextSibling" ? 0 : node.length - 1 };
      if (node.length && !(node.del && isSkipped(letter))) return letter;
    } else if (!classifySnapshot({ _typeName: node._typeName }).isMark) return undefined;
  }
  return undefined;
}
