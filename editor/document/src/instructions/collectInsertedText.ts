/*
 * Gathers readable text from instructions in their order, going through whole snapshots and
 * putting line breaks where paragraphs end or nodes are split.
 */
import { isPlainObject } from "@zorvy/utils";
import type { Snapshot } from "@zorvy/zizove";
import { type TreeInstruction, TreeOp } from "./Instruction.ts";

type Reader = (textNode: Snapshot) => string;

/**
 * Returns the text that instructions insert, so that the user can restore it by hand. `read` can skip text of other
 * users.
 */
export function collectInsertedText(
  instructions: readonly TreeInstruction[],
  read: Reader = ({ value }) => String(value ?? ""),
): string {
  return instructions
    .map((instruction) => textIn(instruction, read))
    .join("")
    .trim();
}

function textIn(instruction: TreeInstruction, read: Reader): string {
  const [op] = instruction;
  // `read` isn't asked here, as the instruction holds only the characters and no text node.
  if (op === TreeOp.InsertText) return instruction[3];
  if (op === TreeOp.Split) return "\n";
  // The snapshot is the last element in both kinds, though their lengths differ.
  return op === TreeOp.Insert || op === TreeOp.CreateNode ? textOfSnapshot(instruction.at(-1), read) : "";
}

function textOfSnapshot(snapshot: unknown, read: Reader): string {
  if (Array.isArray(snapshot)) return snapshot.map((part) => textOfSnapshot(part, read)).join("");
  if (!isPlainObject(snapshot)) return "";
  const { _typeName: type } = snapshot;
  if (type === "TextNode") return read(snapshot as Snapshot);
  // Descends into every member, so nested text is found at any depth.
  return textOfSnapshot(Object.values(snapshot), read) + (type === "ParagraphNode" ? "\n" : "");
}
