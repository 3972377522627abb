import { pickDefined } from "@zorvy/utils";
import { createSwitchDiagnostic, type FieldDiagnostic, type FieldDiagnosticCode } from "./FieldDiagnostic.ts";
import { FieldParseError } from "./FieldParseError.ts";
import type { FieldNode } from "./FieldSyntax.ts";
import { parseInstruction } from "./parseInstruction.ts";

export type PageReferenceValidation =
  | { readonly kind: "success"; readonly bookmarkName: string; readonly hasHyperlink: boolean }
  | { readonly kind: "error"; readonly diagnostic: FieldDiagnostic };

/**
 * A name that the lexer reads unchanged without quotes: an identifier, or any text without spaces, quotes and
 * operators.
 */
const BARE_NAME = /^(?:[A-Za-z_$.][\w$.-]*|[^\s"\\=<>(),;:+\-*/%^]+)$/;

/** Validates a PAGEREF field. It must have the name of one bookmark, and can have the switch `\h` for a link. */
export function validatePageReferenceInstruction(node: FieldNode): PageReferenceValidation {
  if (node.name !== "PAGEREF") return invalid("unsupportedInstruction", node, node);
  const [name, argument = name] = node.args;
  if (!argument) return invalid("missingFieldArgument", node, { start: node.end, end: node.end });
  const { text, quoted } = argument.kind === "FieldArg" ? argument : {};
  if (!text || (!quoted && text.includes(" ")) || argument !== name) {
    return invalid("invalidFieldArgument", node, argument, text);
  }
  for (const [index, link] of node.switches.entries()) {
    const code =
      link.code.toLowerCase() !== "h"
        ? "unsupportedSwitch"
        : link.argument
          ? "unexpectedSwitchArgument"
          : index > 0 && "duplicateSwitch";
    if (code) return { kind: "error", diagnostic: createSwitchDiagnostic(code, "error", link, node.name) };
  }
  return { kind: "success", bookmarkName: text, hasHyperlink: node.switches.length > 0 };
}

/** Parses a PAGEREF instruction. Returns `undefined` for any other field, and for an invalid instruction. */
export function readPageReferenceInstruction(text: string) {
  if (!/^\s*PAGEREF\s/i.test(text)) return undefined;
  try {
    const node = parseInstruction(text);
    const result = node.kind === "Field" && !node.parseDiagnostics && validatePageReferenceInstruction(node);
    return result && result.kind === "success" ? result : undefined;
  } catch (error) {
    if (error instanceof FieldParseError) return undefined;
    throw error;
  }
}

/** Returns a PAGEREF instruction for a bookmark, with quotes and escape sequences if necessary. */
export function buildPageReferenceInstruction(bookmarkName: string, hyperlink = true): string {
  const name = BARE_NAME.test(bookmarkName) ? bookmarkName : `"${bookmarkName.replace(/["\\]/g, "\\$&")}"`;
  return `PAGEREF ${name}${hyperlink ? " \\h" : ""}`;
}

function invalid(
  code: FieldDiagnosticCode,
  { name }: FieldNode,
  { start, end }: Pick<FieldNode, "start" | "end">,
  argument?: string,
): PageReferenceValidation {
  const range = { start: start.offset, end: end.offset };
  return {
    kind: "error",
    diagnostic: { code, severity: "error", instruction: name, ...pickDefined({ argument }), range },
  };
}
