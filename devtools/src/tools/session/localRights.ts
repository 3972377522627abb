import { documentHost } from "@zorvy/editor-shared";
import { ALL_RIGHTS, type SessionRights } from "./SessionRights.ts";

/** The rights for a local file, which depend on its folder. */
export const localRights: SessionRights = {
  mode: "WOPI_EDIT",
  get rights() {
    const { isCopyAllowed: download, hasWriteAccess: edit } = documentHost;
    const may = { view: true, download, edit };
    return ALL_RIGHTS.filter((right) => may[right]);
  },
  async setRights(rights) {
    documentHost.isCopyAllowed = rights.includes("download");
    documentHost.hasWriteAccess = rights.includes("edit");
  },
};
