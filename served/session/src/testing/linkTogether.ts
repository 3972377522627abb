import { EventCommandManager } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import { insertLink } from "@zorvy/document-editor/testing";
import { ComplexFieldHyperlinkIdentity, type DocumentNode, nodesBetween, TextIdentity } from "@zorvy/zizove";
import type { SharedText } from "./SharedText.ts";

/** What two users make links of at once, and what leads to them then. The second one is later, and the first is offered an address that is gone. */
export const linkedTexts = [
  ["g[hijk]l", "gh[ij]kl", "B:ij"],
  ["gh[ij]kl", "g[hijk]l", "B:hijk"],
  ["g[hij]kl", "gh[ijk]l", "B:ijk"],
  ["g[hi]jkl", "g[hi]jkl", "B:hi"],
  ["g[hi]jkl", "ghi[jk]l", "A:hi B:jk"],
] as const;

/** Returns what both see as links, and what is left once the second one, and then also the first, has undone that. */
export async function linkTogether(text: SharedText, first: string, second: string): Promise<string[]> {
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  const seen: string[] = [];
  anna.run(() => commandManager.as(EventCommandManager).news.lostText(({ text }) => seen.push(`lost ${text}`)));
  // Of edits that are made at once, those are later whose author has done more.
  boris.edit("[ab]c", () => insertLink({ url: "C" }), false);
  boris.run(() => commandManager.undo());
  anna.edit(first, () => insertLink({ url: "A" }), false);
  boris.edit(second, () => insertLink({ url: "B" }), false);
  for (const act of [() => {}, () => boris.run(() => commandManager.undo()), () => anna.undoAll()]) {
    act();
    await text.meet(...users);
    for (const user of users) seen.push(user.run(() => linksIn(user.editor.document)));
  }
  for (const user of users) user.close();
  text.forget();
  return seen;
}

/** Each address, with the words that lead there, and what only looks so. */
function linksIn({ head, tail }: DocumentNode): string {
  const words = new Map<string, string>();
  for (const node of nodesBetween(head!, tail!)) {
    if (!TextIdentity.is(node) || !node.length) continue;
    const isLike = node.styles.ownStyles.getRPr()?.styleId !== undefined;
    const addresses = [...node.anchorMeta.allRefs()]
      .filter(ComplexFieldHyperlinkIdentity.is)
      .map((link) => link.getLink());
    const address = addresses.join("+") || (isLike && "?");
    if (address) words.set(address, (words.get(address) ?? "") + node.value);
  }
  return Array.from(words, ([address, text]) => `${address}:${text}`).join(" ");
}
