import { deleteBackward, settleAllRevisions, typeText } from "@zorvy/document-editor/testing";
import type { SharedText } from "./SharedText.ts";

/**
 * Returns what both read once one has taken back a paragraph that she proposed, and in which the other has written, whether she knew of that or not:
 * first as it is, then when all is rejected.
 */
export async function rejectKeptParagraph(text: SharedText): Promise<string[]> {
  const read: string[] = [];
  for (const isKnown of [true, false]) {
    const users = [text.open(), text.open()] as const;
    const [anna, boris] = users;
    const look = async () => {
      await text.meet(...users);
      read.push(...users.map((user) => user.text.replace(/^abcdef¶|¶mnopqr.*/g, "")));
    };
    for (const typed of ["\n", "XYZ"]) anna.edit(typed === "\n" ? "ghijkl|" : "", () => typeText(typed));
    await text.meet(...users);
    boris.edit("X[Y]Z", deleteBackward);
    boris.edit("X|", () => typeText("B"));
    if (isKnown) await text.meet(...users);
    anna.undoAll();
    await look();
    boris.edit("", () => settleAllRevisions("reject"), false);
    await look();
    for (const user of users) user.close();
    text.forget();
  }
  return read;
}
