import { type Action, lazyComponent, openDialog } from "@zorvy/editor-shared";
import { copyAddress, linkCommandProps } from "@zorvy/editor-shared/links";
import { editorSelection } from "../positions/EditorSelection.ts";
import { addressOf, followLink } from "./followLink.ts";
import { editLink, insertLink, type LinkRequest, removeLink, selectLinkText } from "./linkCommands.ts";
import { fieldTargetOf, type LinkTarget, selectedHyperlink } from "./linksAt.ts";

const dialog = lazyComponent(() => import("./LinkDialog.tsx"), "LinkDialog");

/** Returns the target of the link at the selection. */
export function selectedTarget(): LinkTarget | undefined {
  const link = selectedHyperlink();
  return link && fieldTargetOf(link);
}

const isInLink = () => selectedHyperlink() !== undefined;

function selectedAddress(): string | undefined {
  const target = selectedTarget();
  return target && addressOf(target);
}

export const openLinkEditor: Action = {
  ...linkCommandProps.insert,
  isEnabled: () => editorSelection.kind !== "cells",
  run() {
    selectLinkText();
    return openDialog(dialog, {});
  },
};

/** Inserts or changes a link with the values from the link dialog. */
export const applyLink: Action<LinkRequest> = {
  name: "applyLink",
  label: linkCommandProps.insert.label,
  edits: true,
  run: (request) => (isInLink() ? editLink(request) : insertLink(request)),
};

export const linkEdit: Action = {
  ...linkCommandProps.edit,
  isEnabled: isInLink,
  run: openLinkEditor.run,
};

export const linkOpen: Action = {
  ...linkCommandProps.open,
  keys: ["Alt+Enter"],
  isEnabled: isInLink,
  run: () => followLink(selectedTarget()!),
};

export const linkCopy: Action = {
  ...linkCommandProps.copy,
  isEnabled: () => selectedAddress() !== undefined,
  run: () => copyAddress(selectedAddress()!),
};

export const linkRemove: Action = {
  ...linkCommandProps.remove,
  isEnabled: isInLink,
  run: () => removeLink(selectedHyperlink()!),
};
