/*
 * Plans and creates documents that show a file's name as the window title and hold no content. A
 * path is first checked and given a kind, and the document made from it counts as unchanged, so
 * that saving does nothing and closing needs no question.
 */
import { type DocumentRoad, EMPTY_PATH, FileOperationError, FileSystem } from "@zorvy/desktop";
import { err, ok } from "@zorvy/utils";

/** Windows that carry the names of their files, but not yet what is in them. */
export const titledWindows: DocumentRoad = {
  async plan(path) {
    const status = await FileSystem.getStat(path);
    if (!status.ok) return status;
    const { kind } = FileSystem.pathInfo(path);
    return kind === undefined ? err(new FileOperationError("UNSUPPORTED_FORMAT", { path })) : ok({ kind });
  },

  createDocument: ({ window, path, kind }) => ({
    kind,
    path,
    isDirty: false,
    needsCloseResolution: false,
    opened: Promise.resolve({ type: "opened" }),
    // The empty path has no name to show, so the title stays as it is.
    init: () => path !== EMPTY_PATH && window.setTitle(FileSystem.pathInfo(path).name),
    async isSameFile(other) {
      const status = await FileSystem.getStat(path, { bigint: true });
      return status.ok && FileSystem.isSameFile(status.payload, other);
    },
    save: async () => {},
    saveAs: async () => {},
    prepareClose: async () => true,
    close: async () => {},
  }),
};
