import { revisionGroups } from "@zorvy/document-editor/testing";
import { TextIdentity } from "@zorvy/zizove";
import type { TextUser } from "./SharedText.ts";

/** What a user finds in the list of tracked changes, in its order. */
export function changesSeenBy(user: TextUser): string[] {
  return user.run(() =>
    revisionGroups.groups.map(({ revisions, kinds }) => {
      const nodes = revisions.map((revision) => revision.getTreeNode());
      return `${[...kinds].join()} ${nodes.map((node) => (TextIdentity.is(node) ? node.value : "¶")).join("")}`;
    }),
  );
}
