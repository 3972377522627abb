import { graphemes } from "@zorvy/graphics";
import { createMessages } from "@zorvy/i18n";
import type { SessionUser, SharedSelection } from "@zorvy/session-client";
import { observable } from "@zorvy/signals";

const { t } = createMessages({
  guest_prefix: { ru: "Гость {name}", en: "Guest {name}", tr: "Konuk {name}", kk: "Қонақ {name}" },
});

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

/** What a user is called wherever people are shown. */
export function nameOf({ anonymous, name }: SessionUser): string {
  return anonymous ? t("guest_prefix", { name: name ?? "" }).trim() : name || "UNKNOWN";
}

/** The first character of a name, with its accents. */
export function shortNameOf(name: string): string {
  return graphemes.segment(name).containing(0)?.segment.toUpperCase() ?? "";
}
