import type { Collaborator } from "@zorvy/grid";
import { AtomMap, action, service } from "@zorvy/signals";

/** The other users who have this workbook open, as far as somebody tells of them: a local file has none. */
export class CollaboratorsStore {
  readonly users = new AtomMap<string, Collaborator>();

  /** Takes the users as they are now, in place of those before. */
  @action setUsers(users: readonly Collaborator[]): void {
    this.users.clear();
    for (const user of users) this.users.set(user.id, user);
  }
}

export const collaboratorsStore = service(CollaboratorsStore);
