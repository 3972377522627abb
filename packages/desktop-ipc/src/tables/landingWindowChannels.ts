import { DocumentKind } from "@zorvy/constants";
import * as v from "valibot";
import { defineEndpoint } from "../endpoints/Endpoint.ts";
import { deleteOutcome, filePresence, quickFolder, quickFolderRole, recentFileEntry } from "../payloads/recentFile.ts";
import { recoverableDrafts } from "../payloads/recovery.ts";
import {
  desktopSessionChannels,
  desktopUpdateChannels,
  imageChannels,
  supportReportChannels,
} from "./sharedChannels.ts";

const path = v.string();

/** The endpoints between the start window and the main process. */
export const landingWindowChannels = () => ({
  // Documents
  /** Returns the kinds of documents that this build can edit. */
  EditableKinds: defineEndpoint("landing:editable-kinds", "main", { response: v.array(v.enum(DocumentKind)) }),
  OpenEmpty: defineEndpoint("landing:open-empty", "main", { request: v.enum(DocumentKind) }),
  /** Shows the open dialog, in the given folder or in the root folder of the disk. */
  SelectFile: defineEndpoint("landing:select-file", "main", {
    request: v.nullable(v.picklist([...quickFolderRole.options, "disk"])),
  }),
  QuickFolders: defineEndpoint("landing:quick-folders", "main", { response: v.array(quickFolder) }),
  RecentFiles: defineEndpoint("landing:recent-files", "main", { response: v.array(recentFileEntry) }),
  LocateRecentFile: defineEndpoint("landing:locate-recent-file", "main", { request: path, response: filePresence }),
  OpenPath: defineEndpoint("landing:open-path", "main", { request: path }),
  ShowInFolder: defineEndpoint("landing:show-in-folder", "main", { request: path }),
  /** Returns the new path. */
  RenameFile: defineEndpoint("landing:rename-file", "main", {
    request: v.object({ path, name: v.string() }),
    response: path,
  }),
  DeleteFile: defineEndpoint("landing:delete-file", "main", {
    request: v.object({ path, permanently: v.boolean() }),
    response: deleteOutcome,
  }),
  RemoveFromRecent: defineEndpoint("landing:remove-from-recent", "main", { request: path }),

  // Recovery copies. Drafts are identified by their keys.
  ListRecoverableDrafts: defineEndpoint("file-recovery:list-drafts", "main", { response: recoverableDrafts }),
  RecoverableDraftsChanged: defineEndpoint("file-recovery:drafts-changed", "renderer"),
  HasRecoveryCopy: defineEndpoint("file-recovery:has-copy", "main", { request: path, response: v.boolean() }),
  RestoreRecoveryDraft: defineEndpoint("file-recovery:restore-draft", "main", { request: v.string() }),
  DiscardRecoveryDraft: defineEndpoint("file-recovery:discard-draft", "main", { request: v.string() }),

  // Signing in
  GetAuthIntroDismissed: defineEndpoint("auth:get-intro-dismissed", "main", { response: v.boolean() }),
  DismissAuthIntro: defineEndpoint("auth:dismiss-intro", "main"),
  /** The request names the part of the user interface where the user started the sign-in. */
  StartSignIn: defineEndpoint("auth:start-sign-in", "main", { request: v.string() }),
  CancelSignIn: defineEndpoint("auth:cancel-sign-in", "main"),
  SignOut: defineEndpoint("auth:sign-out", "main"),
  AuthCloseRequested: defineEndpoint("auth:close-requested", "renderer"),

  // Help
  OpenExternal: defineEndpoint("landing:open-external", "main", {
    request: v.picklist(["help", "report-problem"]),
    refusal: (page) => `Unsupported external page: ${page}`,
  }),
  SaveSupportReport: defineEndpoint("landing:save-support-report", "main"),

  ...imageChannels(),
  ...desktopSessionChannels(),
  ...desktopUpdateChannels(),
  ...supportReportChannels(),
});

export type LandingWindowChannels = ReturnType<typeof landingWindowChannels>;
