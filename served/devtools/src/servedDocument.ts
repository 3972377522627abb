import { hostFrame, redirectToPagora, servedHost } from "@zorvy/session-editor";

export const uploadCopy = () => servedHost.uploadCopy();

/** Leads to the viewer. Only a page in the frame of another one can do that. */
export function showOldViewer(): (() => void) | undefined {
  return hostFrame().api ? () => void redirectToPagora() : undefined;
}
