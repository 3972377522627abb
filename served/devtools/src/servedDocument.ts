import { hostFrame, redirectToPagora, servedHost } from "@zorvy/session-editor";

export const uploadCopy = () => servedHost.uploadCopy();

/** Returns a function that opens the viewer, or `undefined` if the web page isn't in the frame of a host. */
export function showOldViewer(): (() => void) | undefined {
  return hostFrame().api ? () => void redirectToPagora() : undefined;
}
