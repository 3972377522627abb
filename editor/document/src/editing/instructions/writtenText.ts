import { isPlainObject } from "@zorvy/utils";
import { type TreeInstruction, TreeOp } from "./Instruction.ts";

/** The text that instructions bring into a document, for a user who has to put it there by hand. */
export function writtenText(instructions: readonly TreeInstruction[]): string {
  return instructions.map(textIn).join("").trim();
}

function textIn(instruction: TreeInstruction): string {
  const [op] = instruction;
  if (op === TreeOp.InsertText) return instruction[3];
  if (op === TreeOp.Split) return "\n";
  return op === TreeOp.Insert || op === TreeOp.CreateNode ? textOfSnapshot(instruction.at(-1)) : "";
}

function textOfSnapshot(snapshot: unknown): string {
  if (Array.isArray(snapshot)) return snapshot.map(textOfSnapshot).join("");
  if (!isPlainObject(snapshot)) return "";
  const { _typeName: type, value } = snapshot;
  if (type === "TextNode") return String(value ?? "");
  return Object.values(snapshot).map(textOfSnapshot).join("") + (type === "ParagraphNode" ? "\n" : "");
}
