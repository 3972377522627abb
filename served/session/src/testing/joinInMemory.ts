import { appStore, localSession } from "@zorvy/editor-shared";
import { PushSocket } from "@zorvy/session-client";
import { TestSessionServer } from "@zorvy/session-client/testing";
import { observable, service, when } from "@zorvy/signals";
import { editingSession } from "../session/EditingSession.ts";
import { SessionAppStore } from "../session/SessionAppStore.ts";

const PATH = "album.docx";

/**
 * Sets up the services of this process like those of a web page that has a document open, with a server in the same
 * process.
 */
export async function joinInMemory() {
  service.destroy();
  service.override(appStore, SessionAppStore);
  const server = new TestSessionServer();
  const document = server.addDocument(PATH);
  const { token, session } = server.join(PATH, { id: localSession.userId, name: "Anna", canEdit: true });
  const client = server.clientOf(token);
  const cursor = { sessionId: session.sessionId, lastBundleId: 0 };
  const push = new PushSocket({ subscribe: () => ({ ...session.pellix!, ...cursor }), cursor }, server.openSocket);
  const store = observable({ sessionId: session.sessionId, timeline: 1, resourceName: PATH });
  service.mock(editingSession, { client, push, requestPath: PATH, store, hasRight: () => true } as never);
  push.connect();
  await when(() => push.isConnected);
  return { server, document, leave: () => push.destroy() };
}
