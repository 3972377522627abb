import { ALL_RIGHTS, type SessionRights } from "@zorvy/devtools/plugins";
import { editingSession, sessionAppStore } from "@zorvy/session-editor";
import { when } from "@zorvy/signals";

/** What is set here holds until the server says again what the user may do. */
export const servedRights: SessionRights = {
  get mode() {
    return sessionAppStore.status?.mode;
  },
  get rights() {
    return ALL_RIGHTS.filter((right) => editingSession.may(right));
  },
  async setRights(rights) {
    // The server takes no more edits from a user who may only view, so those that are written come first.
    await when(() => !editingSession.sync?.unconfirmedSize);
    editingSession.setPermissions(Object.fromEntries(rights.map((right) => [right, true])));
  },
};
