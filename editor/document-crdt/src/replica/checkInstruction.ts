import { type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import { VError } from "@zorvy/utils";

/** What makes a node: there are instructions of their own for these. */
const structure = ["_id", "_typeName", "children", "head", "tail"];

/** Throws at an instruction of another user after which no page could show the document. */
export function checkInstruction(instruction: TreeInstruction, isText: boolean): void {
  if (instruction[0] !== TreeOp.Update) return;
  const [, id, path, value] = instruction;
  const keys = path.length ? path.slice(0, 1) : Object.keys(Object(value));
  const wrong = keys.find((key) => structure.includes(key) || (isText && key === "value"));
  if (wrong !== undefined) throw new VError("An update can't change this", { additional: { id, key: wrong } });
}
