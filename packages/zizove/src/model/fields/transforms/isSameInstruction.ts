/*
 * Decides whether a field's instruction still matches the one read from the file, comparing
 * trimmed text for ordinary fields and rebuilt instructions for links, with both sides of a
 * tracked change.
 */
import { ComplexFieldHyperlinkIdentity } from "../../../common/identities.ts";
import type { FieldLockNode } from "../FieldLockNode.ts";
import { buildHyperlinkInstruction, readHyperlinkInstruction } from "../hyperlinkInstruction.ts";
import type { InstructionFromFile } from "./readInstruction.ts";

/** Whether the instruction of a field is equivalent to the one in the file. */
export function isSameInstruction(field: FieldLockNode, { pieces, change }: InstructionFromFile): boolean {
  const text = pieces.join("");
  if (!ComplexFieldHyperlinkIdentity.is(field)) return text.trim() === field.instrText.join("").trim();
  const [original, changed] = field.trackedInstructions;
  return isSameLink(change?.original ?? text, original) && isSameLink(change?.changed ?? text, changed);
}

function isSameLink(text: string, instruction: string): boolean {
  const read = readHyperlinkInstruction(text);
  // Rebuilding evens out spacing, so two spaces after `HYPERLINK` don't count as a difference.
  // Text that isn't readable as a link never matches.
  return read !== undefined && buildHyperlinkInstruction(read) === instruction;
}
