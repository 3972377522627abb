import { toastStore } from "@zorvy/design-system/core";
import { type Action, lazyComponent, openDialog } from "@zorvy/editor-shared";
import { editorSelection } from "../selection/EditorSelection.ts";
import { addressOf, followLink } from "./followLink.ts";
import { editLink, insertLink, type LinkRequest, removeLink, selectLinkText } from "./linkCommands.ts";
import { type LinkTarget, ownTargetOf, selectedHyperlink } from "./linksAt.ts";
import { t } from "./messages.ts";

const dialog = lazyComponent(() => import("./LinkDialog.tsx"), "LinkDialog");

/** Where the link at the selection leads. */
export function selectedTarget(): LinkTarget | undefined {
  const link = selectedHyperlink();
  return link && ownTargetOf(link);
}

const isInLink = () => selectedHyperlink() !== undefined;

function selectedAddress(): string | undefined {
  const target = selectedTarget();
  return target && addressOf(target);
}

export const openLinkEditor: Action = {
  name: "link",
  label: t("link"),
  icon: "link",
  keys: ["Mod+KeyK"],
  edits: true,
  isEnabled: () => editorSelection.kind !== "cells",
  run() {
    selectLinkText();
    return openDialog(dialog, {});
  },
};

/** What the editor of links does in the end. */
export const applyLink: Action<LinkRequest> = {
  name: "applyLink",
  label: t("link"),
  edits: true,
  run: (request) => (isInLink() ? editLink(request) : insertLink(request)),
};

export const linkEdit: Action = {
  name: "linkEdit",
  label: t("edit"),
  icon: "edit",
  edits: true,
  isEnabled: isInLink,
  run: openLinkEditor.run,
};

export const linkOpen: Action = {
  name: "linkOpen",
  label: t("open"),
  icon: "openLink",
  keys: ["Alt+Enter"],
  isEnabled: isInLink,
  run: () => followLink(selectedTarget()!),
};

export const linkCopy: Action = {
  name: "linkCopy",
  label: t("copy"),
  icon: "copy",
  isEnabled: () => selectedAddress() !== undefined,
  async run() {
    await navigator.clipboard.writeText(selectedAddress()!);
    toastStore.create({ id: "link-copied", feedback: "success", title: t("copied"), timeout: 2000 });
  },
};

export const linkRemove: Action = {
  name: "linkRemove",
  label: t("remove"),
  icon: "unlink",
  edits: true,
  isEnabled: isInLink,
  run: () => removeLink(selectedHyperlink()!),
};
