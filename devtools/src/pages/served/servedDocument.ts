import { appSettings, hostFrame, servedHost } from "@zorvy/session-editor";

export const uploadCopy = () => servedHost.uploadCopy();

/** Hands the document back to the viewer, which shows it in its own way. Only a page in its frame can do that. */
export function showOldViewer(): (() => void) | undefined {
  const { api } = hostFrame();
  return appSettings().profile === "viewer" && api ? () => void api.idoraRedirect("devtools") : undefined;
}
