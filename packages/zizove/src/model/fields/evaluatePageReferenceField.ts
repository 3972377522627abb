/*
 * Turns a PAGEREF field into the text of a page number: the instruction is validated, its bookmark
 * is looked up through the context, and the page found is formatted. An invalid instruction is
 * first reported to the scope as a diagnostic and then thrown, while a failed lookup is only
 * thrown, with its kind as the reason.
 */
import { VUnreachableError } from "@zorvy/utils";
import type { EvaluationScope } from "./EvaluationScope.ts";
import type { FieldValue } from "./FieldContext.ts";
import { FieldNotEvaluatedError } from "./FieldNotEvaluatedError.ts";
import type { FieldNode } from "./FieldSyntax.ts";
import { formatReferencedPage } from "./formatPageNumber.ts";
import { validatePageReferenceInstruction } from "./pageReferenceInstruction.ts";

/** Returns the number of the page with the bookmark of a PAGEREF field. */
export function evaluatePageReferenceField(node: FieldNode, scope: EvaluationScope): FieldValue {
  const instruction = validatePageReferenceInstruction(node);
  if (instruction.kind === "error") {
    const { diagnostic } = instruction;
    scope.reportDiagnostic(diagnostic);
    const { code, argument, switchCode, range } = diagnostic;
    throw new FieldNotEvaluatedError(code, "Invalid PAGEREF instruction: {code}", {
      additional: { code, argument, switchCode, range },
    });
  }
  const { bookmarkName } = instruction;
  // The resolver is optional. Without one, or if it returns nothing, the lookup counts as
  // `layoutUnavailable`, not as a missing bookmark.
  const lookup = scope.context.resolveBookmarkPage?.(bookmarkName) ?? { kind: "layoutUnavailable" };
  const additional = { bookmarkName };
  switch (lookup.kind) {
    case "success":
      return formatReferencedPage(lookup);
    case "bookmarkNotFound":
      throw new FieldNotEvaluatedError(lookup.kind, "Page reference bookmark is unavailable", { additional });
    case "layoutUnavailable":
      throw new FieldNotEvaluatedError(lookup.kind, "Page reference layout is unavailable", { additional });
    default:
      throw new VUnreachableError(lookup, "Unexpected bookmark page lookup result");
  }
}
