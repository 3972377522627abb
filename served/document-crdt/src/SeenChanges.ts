import { type TreeInstruction, TreeOp, toData } from "@zorvy/document-editor/editing";
import { type ModelTreeNode, modelNodeRegistry, ParagraphIdentity, TextIdentity } from "@zorvy/zizove";

/**
 * Knows whether a reader sees what is done to the document. He doesn't see how a text is cut into pieces, nor who of several has proposed the same for
 * it.
 */
export class SeenChanges {
  /** What the paragraphs and marks that may look the same were like before. */
  readonly #before = new Map<ModelTreeNode, string>();

  constructor(private isSure = false) {}

  get areAny(): boolean {
    return this.isSure || [...this.#before].some(([holder, look]) => lookOf(holder) !== look);
  }

  /** To be called before an instruction is carried out. */
  note(instruction: TreeInstruction): void {
    if (this.isSure || instruction[0] === TreeOp.Empty) return;
    const holder = findHolder(instruction);
    if (!holder) this.isSure = true;
    else if (!this.#before.has(holder)) this.#before.set(holder, lookOf(holder));
  }
}

/** Returns what may look the same with the change as without it. */
function findHolder(instruction: TreeInstruction): ModelTreeNode | undefined {
  const [op, id] = instruction;
  const node = typeof id === "string" ? modelNodeRegistry.get(id) : undefined;
  if (!node || op === TreeOp.Move || op === TreeOp.Split) return undefined;
  const isOfText = op === TreeOp.Insert ? instruction[2]._typeName === TextIdentity._typeName : TextIdentity.is(node);
  if (isOfText) return ParagraphIdentity.is(node.parent) ? node.parent : undefined;
  return op === TreeOp.Update && ["ins", "del"].includes(instruction[2][0]!) ? node : undefined;
}

/** The texts of a paragraph with their formats, or else the marks of a node. */
function lookOf(holder: ModelTreeNode): string {
  if (!ParagraphIdentity.is(holder)) return JSON.stringify([!holder.ins, !holder.del]);
  const parts: string[] = [];
  let last: string | undefined;
  for (const node of holder.children) {
    if (!TextIdentity.is(node)) parts.push((last = node._id));
    else if (node.length) {
      const { _id, value, ins, del, ...format } = toData(node);
      const look = JSON.stringify([!ins, !del, format], (key, part) => (key === "change" ? part?.diff : part));
      if (look !== last) parts.push((last = look));
      parts.push(value);
    }
  }
  return parts.join("");
}
