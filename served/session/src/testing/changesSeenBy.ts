import { revisionGroups, revisionMode } from "@zorvy/document-editor/testing";
import { localSession } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { TextIdentity } from "@zorvy/zizove";
import type { SharedText, TextUser } from "./SharedText.ts";

/** Opens a text for somebody who has the list of tracked changes before him. */
export function openReviewer(text: SharedText, name: string): TextUser {
  const user = text.open();
  user.run(() => {
    service.instantiate(revisionMode);
    localSession.userName = name;
  });
  changesSeenBy(user);
  return user;
}

/** What a user finds in the list of tracked changes, in its order. */
export function changesSeenBy(user: TextUser): string[] {
  return user.run(() =>
    revisionGroups.groups.map(({ revisions, kinds }) => {
      const nodes = revisions.map((revision) => revision.getTreeNode());
      return `${[...kinds].join()} ${nodes.map((node) => (TextIdentity.is(node) ? node.value : "¶")).join("")}`;
    }),
  );
}
