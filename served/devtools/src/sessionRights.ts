import { ALL_RIGHTS, type SessionRights } from "@zorvy/devtools/plugins";
import { editingSession, sessionAppStore } from "@zorvy/session-editor";
import { when } from "@zorvy/signals";

/** Permissions that are set here apply until the server sends new ones. */
export const sessionRights: SessionRights = {
  get mode() {
    return sessionAppStore.status?.mode;
  },
  get rights() {
    return ALL_RIGHTS.filter((right) => editingSession.hasRight(right));
  },
  async setRights(rights) {
    // The server rejects edits of users without the right to edit, so pending edits are sent first.
    await when(() => !editingSession.sync?.unconfirmedSize);
    editingSession.setPermissions(Object.fromEntries(rights.map((right) => [right, true])));
  },
};
