import { isStep, type NodeRef, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";

/**
 * Knows which events have updated the same fields. Each update takes away what the one before has written, so undoing that one would only put
 * older results beside the latest ones.
 */
export class FieldRenewals {
  /** By fields: the events that have only updated these. */
  readonly #updates = new Map<NodeRef, string[]>();

  /** Returns the events that have updated fields before, which these instructions of another one update anew. */
  findRenewed(event: string, instructions: readonly TreeInstruction[]): Set<string> {
    const fields = new Set(updatedFields(instructions));
    const renewed = new Set([...fields].flatMap((field) => this.#updates.get(field) ?? []));
    // Whoever undoes that he has made a field, or changed what it is to show, means more than its result.
    const isChanged = instructions.some(
      ([op, id, other]) =>
        (op === TreeOp.Update && fields.has(id)) || (op === TreeOp.Insert && fields.has(String(other._id))),
    );
    if (!isChanged) for (const field of fields) this.#updates.set(field, [...(this.#updates.get(field) ?? []), event]);
    return renewed;
  }
}

/** The fields whose results instructions have worked out. */
export function updatedFields(instructions: readonly TreeInstruction[]): NodeRef[] {
  return instructions.flatMap((instruction) =>
    instruction[0] === TreeOp.Empty && !isStep(instruction) && "resultOf" in instruction[1]
      ? instruction[1].resultOf
      : [],
  );
}
