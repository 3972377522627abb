/*
 * Gathers the words that go away together with removed nodes. The inserts and splits among the
 * events first give the ids of the texts that these events made. Such a text counts as a whole,
 * while of an older text only what these events typed into it does. A text that is still shown
 * adds nothing.
 */
import { type NodeRef, type TreeInstruction, TreeOp, writtenText } from "@zorvy/document-editor/editing";
import type { EditEvent } from "@zorvy/egwalker";
import type { DocumentReplica } from "./DocumentReplica.ts";

/** What events have written into nodes that are gone. `removed` would put these back. */
export function lostText(
  removed: readonly TreeInstruction[],
  events: readonly EditEvent<TreeInstruction>[],
  replica: DocumentReplica,
): string {
  const ids = new Set(events.map(({ id }) => id));
  const added = new Set<NodeRef>();
  for (const op of events.flatMap(({ ops = [] }) => ops)) {
    if (op[0] === TreeOp.Insert) for (const id of textsIn(op[2])) added.add(id);
    // This relies on the order of the events: a piece is new only if the text it is cut from is
    // already known, which also covers cuts of cuts.
    if (op[0] === TreeOp.SplitText && added.has(op[1])) added.add(op[2]);
  }
  const texts = removed.map((instruction) =>
    writtenText([instruction], ({ _id: id, value }) => {
      if (replica.isShown(id)) return "";
      return added.has(id) ? value : replica.typedBy(ids, id);
    }),
  );
  // Paragraphs that others have written leave empty lines.
  return texts.join("\n").replace(/\n+/g, "\n").trim();
}

function textsIn(value: unknown): NodeRef[] {
  if (typeof value !== "object" || value === null) return [];
  const { _typeName, _id } = value as { _typeName?: string; _id: NodeRef };
  return _typeName === "TextNode" ? [_id] : Object.values(value).flatMap(textsIn);
}
