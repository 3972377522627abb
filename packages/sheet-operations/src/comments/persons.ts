import type { InstructionContext } from "../context/InstructionContext.ts";
import { EditedField } from "../following/EditedField.ts";

const PERSONS = ["persons", "person"];

/**
 * The id by which comments name a person. One without a user id, as the author of a note is, is known by the name; else
 * both must be the same, for the users of local files have one id between them.
 */
export function findOrAddPerson(context: InstructionContext, displayName: string, userId?: string): string {
  const known = context.model.persons.person.find(
    (person) => person.displayName === displayName && (!userId || person.userId === userId),
  );
  if (known?.id) return known.id;
  const id = context.host.newId();
  context.append(PERSONS, { id, displayName, userId: userId ?? displayName, providerId: "None" });
  return id;
}

/** Removes those of these persons whom no comment of the workbook names any more. */
export function removeUnusedPersons(context: InstructionContext, ids: Iterable<string | undefined>): void {
  const unused = new Set(ids);
  for (const worksheet of unused.size ? context.model.worksheet : []) {
    for (const { personId, mentions } of worksheet?.threadedComments.threadedComment ?? []) {
      unused.delete(personId);
      for (const { mentionpersonId } of mentions?.mention ?? []) unused.delete(mentionpersonId);
    }
  }
  for (const person of new EditedField(context, PERSONS).each("*")) if (unused.has(person.value.id)) person.remove();
}
