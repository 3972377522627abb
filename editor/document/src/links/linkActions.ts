import { type Action, lazyComponent, openDialog } from "@zorvy/editor-shared";
import { copyAddress, linkText } from "@zorvy/editor-shared/links";
import { editorSelection } from "../places/EditorSelection.ts";
import { addressOf, followLink } from "./followLink.ts";
import { editLink, insertLink, type LinkRequest, removeLink, selectLinkText } from "./linkCommands.ts";
import { type LinkTarget, ownTargetOf, selectedHyperlink } from "./linksAt.ts";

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
  label: linkText("link"),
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
  label: linkText("link"),
  edits: true,
  run: (request) => (isInLink() ? editLink(request) : insertLink(request)),
};

export const linkEdit: Action = {
  name: "linkEdit",
  label: linkText("edit"),
  icon: "edit",
  edits: true,
  isEnabled: isInLink,
  run: openLinkEditor.run,
};

export const linkOpen: Action = {
  name: "linkOpen",
  label: linkText("open"),
  icon: "openLink",
  keys: ["Alt+Enter"],
  isEnabled: isInLink,
  run: () => followLink(selectedTarget()!),
};

export const linkCopy: Action = {
  name: "linkCopy",
  label: linkText("copy"),
  icon: "copy",
  isEnabled: () => selectedAddress() !== undefined,
  run: () => copyAddress(selectedAddress()!),
};

export const linkRemove: Action = {
  name: "linkRemove",
  label: linkText("remove"),
  icon: "unlink",
  edits: true,
  isEnabled: isInLink,
  run: () => removeLink(selectedHyperlink()!),
};
