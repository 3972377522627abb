import { type ContentFile, relationshipTypes } from "@zorvy/core-contracts";
import { ensureIdented, get, type Typed } from "@zorvy/xsd-types";
import { findPart, writePart } from "../../elements/parts.ts";
import { writePerson } from "../comments/commentElements.ts";
import type { RevisionAuthor } from "../revisions/isSameRevision.ts";
import { type AuthorAccount, readPeople } from "./readPeople.ts";

/**
 * Ensures that all authors in a file have different names, because files identify them only by name. A space is
 * appended to duplicate names.
 */
export class PeopleTransformer {
  readonly #accountsByName = new Map<string, string>();
  readonly #people: Typed<"w15:CT_Person">[] = [];

  /** Reads the authors that the file already has. */
  prepare(mainFile: ContentFile): void {
    for (const [name, account] of readPeople(mainFile)) this.#accountsByName.set(name, keyOf(account));
  }

  registerAuthorAndGetUniqueName(author: RevisionAuthor): string {
    const key = keyOf(author);
    for (let { name } = author; ; name += " ") {
      const known = this.#accountsByName.get(name);
      if (known === key) return name;
      if (known !== undefined) continue;
      this.#accountsByName.set(name, key);
      const person = writePerson({ ...author, name });
      if (person) this.#people.push(person);
      return name;
    }
  }

  /** Adds new authors with an account to the list in the file. */
  writePeople(mainFile: ContentFile): void {
    if (!this.#people.length) return;
    const people =
      findPart(mainFile, "w15:CT_People")?.content ?? ensureIdented({ children: [] }, get("w15:CT_People"), "people");
    writePart(
      mainFile,
      { ...people, children: [...people.children, ...this.#people] },
      { Type: relationshipTypes.people, Target: "people.xml" },
    );
  }
}

function keyOf({ providerId, userId }: Partial<AuthorAccount>): string {
  return providerId && userId ? `${providerId}:${userId}` : "";
}
