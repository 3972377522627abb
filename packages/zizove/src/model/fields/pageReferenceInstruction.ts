import { pickDefined } from "@zorvy/utils";
import { createSwitchDiagnostic, type FieldDiagnostic, type FieldDiagnosticCode } from "./FieldDiagnostic.ts";
import { FieldParseError } from "./FieldParseError.ts";
import type { FieldNode } from "./FieldSyntax.ts";
import { parseInstruction } from "./parseInstruction.ts";

export type PageReferenceValidation =
  | { readonly kind: "success"; readonly bookmarkName: string; readonly hasHyperlink: boolean }
  | { readonly kind: "error"; readonly diagnostic: FieldDiagnostic };

/** A name that the lexer gives back as it stands: one identifier, or anything without blanks, quotes and operators. */
const BARE_NAME = /^(?:[A-Za-z_$.][\w$.-]*|[^\s"\\=<>(),;:+\-*/%^]+)$/;

/** Reads a PAGEREF field, which takes one bookmark name and at most the switch `\h`, for a link. */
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

/** Reads the text of a PAGEREF field's instruction. Nothing for any other field, and for one that can't be read. */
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

/** The instruction of a PAGEREF field; parsed again, it names the same bookmark. */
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
