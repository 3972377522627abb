/*
 * Lets several simulated users edit one document with an event history and checks that they end up
 * with the same content. One part makes random edits over an unreliable network, repeated for
 * three seeds, and the other runs the shared tests for two users and adds a case for comments.
 */
import "@zorvy/mapper/testing";
import { enableEventHistory } from "@zorvy/document-crdt";
import {
  addComment,
  answerComment,
  commentStore,
  findCommentTarget,
  mixedDocumentBody,
  mixedDocumentParts,
} from "@zorvy/document-editor/testing";
import { documentPackage } from "@zorvy/zizove/testing";
import { describe, expect, it } from "vitest";
import { pairsDocument } from "../testing/pairsOfEdits.ts";
import { SharedText } from "../testing/SharedText.ts";
import { shareDocumentAtRandom } from "../testing/shareDocumentAtRandom.ts";
import { testTwoUsers } from "../testing/testTwoUsers.ts";

// Chosen before the tests open an editor, because the kind of history has to be known by then.
enableEventHistory();

it.each([1, 2, 3])(
  "all users with an event history have the same document after editing over an unreliable network (seed %i)",
  async (seed) => {
    await shareDocumentAtRandom(await documentPackage(mixedDocumentBody, mixedDocumentParts), { seed });
  },
);

describe("two users with an event history", async () => {
  const text = new SharedText(await pairsDocument());

  testTwoUsers(text);

  it("see replies that they have written at the same time in the same order", async () => {
    const users = [text.open(), text.open()] as const;
    users[0].edit("[gh]i", () => addComment(findCommentTarget(), "X"), false);
    // Both users need the thread before either can reply to it.
    await text.exchangeEdits(...users);
    // Neither has received the other's reply yet, which makes the two replies simultaneous.
    for (const user of users) user.edit("", () => answerComment(commentStore.threads[0]!, "Y"), false);
    await text.exchangeEdits(...users);
    const [answers, same] = users.map((user) => user.run(() => [...commentStore.threads[0]!.answerComments]));
    // Equality alone would also hold if both users had lost the same reply.
    expect(answers).toHaveLength(2);
    expect(answers).toEqual(same);
    for (const user of users) user.close();
    text.forget();
  });
});
