import type { Action } from "../actions/Action.ts";
import { t } from "./messages.ts";

/** The labels, icons and shortcuts of the link commands in all editors. */
export const linkCommandProps = {
  insert: { name: "link", label: t("link"), icon: "link", keys: ["Mod+KeyK"], edits: true },
  open: { name: "linkOpen", label: t("open"), icon: "openLink" },
  copy: { name: "linkCopy", label: t("copy"), icon: "copy" },
  edit: { name: "linkEdit", label: t("edit"), icon: "edit", edits: true },
  remove: { name: "linkRemove", label: t("remove"), icon: "unlink", edits: true },
} satisfies Record<string, Partial<Action>>;
