/*
 * Numbers the actions and validates the messages that carry them, some with extra data that the
 * action needs.
 */
import { DocumentKind } from "@zorvy/constants";
import * as v from "valibot";
import { SaveType } from "./capturedSnapshot.ts";

/** Actions that an editor's renderer requests from the application. */
export enum UIAction {
  CLOSE_WINDOW = 0,
  CREATE_FILE = 1,
  OPEN_FILE = 2,
  SAVE_FILE = 3,
  OPEN_HELP = 4,
  REPORT_PROBLEM = 5,
  SAVE_SUPPORT_REPORT = 6,
  SHOW_ABOUT = 7,
  OPEN_MAIN = 8,
  START_SIGN_IN = 9,
}

/**
 * A new action must also be added to one of these members, or its messages fail validation. `{
 * type: 3 }` alone fails too, because SAVE_FILE needs a `saveType`.
 */
export const uiActionMessage = v.union([
  v.object({ type: v.literal(UIAction.CREATE_FILE), kind: v.enum(DocumentKind) }),
  v.object({ type: v.literal(UIAction.SAVE_FILE), saveType: v.enum(SaveType) }),
  v.object({
    type: v.picklist([
      UIAction.CLOSE_WINDOW,
      UIAction.OPEN_FILE,
      UIAction.OPEN_HELP,
      UIAction.REPORT_PROBLEM,
      UIAction.SAVE_SUPPORT_REPORT,
      UIAction.SHOW_ABOUT,
      UIAction.OPEN_MAIN,
      UIAction.START_SIGN_IN,
    ]),
  }),
]);
export type UIActionMessage = v.InferOutput<typeof uiActionMessage>;
