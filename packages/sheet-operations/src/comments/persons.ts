import type { InstructionContext } from "../context/InstructionContext.ts";
import { EditedField } from "../following/EditedField.ts";

const PERSONS = ["persons", "person"];

/**
 * Returns the id with which comments refer to a person. A person without a user id, such as the author of a note, is
 * found by name. Otherwise both must match, because all users of local files have the same id.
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

/** Removes persons that no comment of the workbook refers to any more. */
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
