import { FieldLexer } from "./FieldLexer.ts";
import { FieldParser } from "./FieldParser.ts";
import type { InstructionNode } from "./FieldSyntax.ts";

/**
 * Parses a field instruction such as `PAGE \* roman` or `= 2 * (3 + 4) \# 0.00`. Throws a `FieldParseError` if it is
 * invalid. Ignores text after the instruction with a warning.
 */
export function parseInstruction(text: string): InstructionNode {
  const parser = new FieldParser(new FieldLexer(text));
  const root = parser.parse();
  const { kind, start } = parser.next;
  if (kind === "EOF") return root;
  const range = { start: start.offset, end: text.length };
  return { ...root, parseDiagnostics: [{ code: "unexpectedTrailingInput", severity: "warning", range }] };
}
