import { graphemesOf } from "@zorvy/graphics";
import { getLocale } from "@zorvy/i18n";
import type { SessionUser, SharedSelection } from "@zorvy/session-client";
import { observable } from "@zorvy/signals";
import { nameOf } from "../session/nameOf.ts";

/** Somebody else who has the document open. */
export class Collaborator {
  /** As the server describes them. */
  @observable.ref accessor user: SessionUser;
  /** What they have selected, as the editor describes it; nothing until they have said so. */
  @observable.ref accessor path: SharedSelection | undefined;

  constructor(
    user: SessionUser,
    readonly color: string,
  ) {
    this.user = user;
  }

  get id(): number {
    return this.user.id;
  }

  get name(): string {
    return nameOf(this.user);
  }

  /** Stands for the name where there is little room. */
  get shortName(): string {
    return shortNameOf(this.name);
  }
}

/** The first character of a name, with its accents. */
export function shortNameOf(name: string): string {
  return graphemesOf(name).containing(0)?.segment.toLocaleUpperCase(getLocale()) ?? "";
}
