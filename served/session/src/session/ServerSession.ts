/*
 * Answers the editor's questions about the user, permissions and mode from `editingSession` and
 * the static settings, reading them at each access instead of keeping copies. Renaming goes to the
 * server, and a change of mode is handed to `sessionMode`.
 */
import { type AppMode, LocalSession } from "@zorvy/editor-shared";
import { when } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { staticSettingsStore } from "../settings/StaticSettingsStore.ts";
import { displayNameOf } from "./displayNameOf.ts";
import { editingSession } from "./EditingSession.ts";
import { sessionMode } from "./SessionMode.ts";

/** The session of a document that is stored on a server. */
export class ServerSession extends LocalSession {
  override get userId(): number {
    return editingSession.store.userId ?? 0;
  }

  override get userName(): string {
    const user = editingSession.users.find(({ id }) => id === this.userId);
    return user ? displayNameOf(user) : "";
  }

  override get isGuest(): boolean {
    const { session } = editingSession.store;
    // Until there is a session, the user counts as a guest.
    return !session || session.anonymous === true;
  }

  override set isGuest(anonymous: boolean) {
    const { store } = editingSession;
    // Without a session the value is dropped, and the getter keeps returning `true`.
    if (store.session) store.session = { ...store.session, anonymous };
  }

  override get canRename(): boolean {
    return staticSettingsStore.values.renameEnabled !== false;
  }

  override async rename(name: string, ext: string): Promise<string> {
    const { client, requestPath } = editingSession;
    const forbidden = new AbortController();
    // Aborts a rename in progress if the settings forbid it meanwhile.
    const stop = when(
      () => !this.canRename,
      () => forbidden.abort(new VError("Renaming disabled by static settings")),
    );
    try {
      await client.session.rename(requestPath, { name: name + ext }, { signal: forbidden.signal });
      // The extension is only for the server: "Plan" and ".docx" send "Plan.docx" but return
      // "Plan".
      return name;
    } finally {
      // Otherwise the watch would outlive the request, whether it succeeds or fails.
      stop();
    }
  }

  override changeMode(mode: AppMode): Promise<"reload" | undefined> {
    return sessionMode.change(mode);
  }
}
