import { graphemesOf } from "@zorvy/graphics";
import { getLocale } from "@zorvy/i18n";
import type { SessionUser, SharedSelection } from "@zorvy/session-client";
import { observable } from "@zorvy/signals";
import { displayNameOf } from "../session/displayNameOf.ts";

export class Collaborator {
  /** The user as described by the server. */
  @observable.ref accessor user: SessionUser;
  /** The selection in the format of the editor. `undefined` until the user has shared it. */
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
    return displayNameOf(this.user);
  }

  /** The initial that replaces the name where space is limited. */
  get shortName(): string {
    return shortNameOf(this.name);
  }
}

/** Returns the first character of a name, including its accents, in uppercase. */
export function shortNameOf(name: string): string {
  return graphemesOf(name).containing(0)?.segment.toLocaleUpperCase(getLocale()) ?? "";
}
