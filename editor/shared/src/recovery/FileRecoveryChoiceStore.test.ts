// @vitest-environment happy-dom
import type { Answer, EditorWindowChannels } from "@zorvy/desktop-ipc";
import { err, ok, withResolvers } from "@zorvy/utils";
import { expect, test, vi } from "vitest";
import { FileRecoveryChoiceStore } from "./FileRecoveryChoiceStore.ts";

// The store starts at revision -1 with the kind "ready", so revision 1 is accepted and shows the
// warning. Revision 0 is then older than the current one, and its "ready" doesn't hide anything.
test("a dismissed warning is shown again only for another failure, and outdated states are ignored", () => {
  const store = new FileRecoveryChoiceStore();
  const visibleAfter = (revision: number, kind: "ready" | "disk-full" | "error") => {
    store.apply({ revision, kind });
    return store.warningVisible;
  };
  expect([visibleAfter(1, "disk-full"), visibleAfter(0, "ready")]).toEqual([true, true]);
  store.dismissWarning();
  // Revision 2 repeats "disk-full" and stays dismissed, 3 changes the kind to "error" and shows
  // the warning again, and 4 hides it with "ready".
  expect([visibleAfter(2, "disk-full"), visibleAfter(3, "error"), visibleAfter(4, "ready")]).toEqual([
    false,
    true,
    false,
  ]);
});

// After "saved" the document is null, so nothing is pending. After "restore" it stays pending,
// because this window goes on waiting for the copy. A failure opens the dialog again in both
// cases.
test.each([
  ["saved", ok(), { isPending: false, choiceVisible: false, choiceState: "idle" }],
  ["restore", ok(), { isPending: true, choiceVisible: false, choiceState: "idle" }],
  ["saved", err("Unable to remove recovery copy"), { isPending: true, choiceVisible: true, choiceState: "failed" }],
  ["restore", err("Unable to open recovery copy"), { isPending: true, choiceVisible: true, choiceState: "failed" }],
] as const)("the choice %j is sent once, and its response %j is handled", async (choice, answer, expected) => {
  // Without the focus, "restore" skips its wait for a blur event, which nothing here would send.
  vi.spyOn(document, "hasFocus").mockReturnValue(false);
  const store = new FileRecoveryChoiceStore();
  const answering = withResolvers<Answer>();
  const ask = vi.fn(() => answering.promise);
  store.connect({ ResolveRecovery: { ask } } as unknown as EditorWindowChannels);
  store.setDocument({ kind: "pending", displayName: "a.docx", createdAt: 0, hasFile: true, isFileChanged: false });
  store.requestChoice();
  // The answer is held back until both calls are made, so the second one finds the state "pending"
  // and returns without asking.
  const choices = [store.resolveRecoveryChoice(choice), store.resolveRecoveryChoice(choice)];
  answering.resolve(answer);
  await Promise.all(choices);
  expect(ask).toHaveBeenCalledOnce();
  expect(store).toMatchObject(expected);
});

test.each([
  [ok(), { typed: "", choiceVisible: false }],
  [err("It isn't open"), { typed: "one two", choiceVisible: true }],
])(
  "typed text is kept until the window of the copy has the focus, and the response %j is handled",
  async (answer, expected) => {
    // With the focus, the store waits for the blur event sent below before it closes the dialog.
    vi.spyOn(document, "hasFocus").mockReturnValue(true);
    const store = new FileRecoveryChoiceStore();
    const ask = vi.fn(async () => answer);
    const api = { ResolveRecovery: { ask: async () => ok() }, TypedText: { ask, handle: () => () => {} } };
    store.connect(api as unknown as EditorWindowChannels);
    store.setDocument({ kind: "pending", displayName: "a.docx", createdAt: 0, hasFile: true, isFileChanged: false });
    store.requestChoice();
    store.typed = "one";
    const choice = store.resolveRecoveryChoice("restore");
    // The state becomes "idle" when the main process has answered, but before the wait for the
    // blur ends. The dialog must still be open at this point.
    await vi.waitFor(() => expect(store.choiceState).toBe("idle"));
    expect(store.choiceVisible).toBe(true);
    // The text is read only after the blur, so both parts are sent in one call as "one two".
    store.typed += " two";
    window.dispatchEvent(new Event("blur"));
    await choice;
    expect(ask.mock.calls).toEqual([["one two"]]);
    // The store empties `typed` before sending. If the other window refuses the text, it is put
    // back and the dialog opens again.
    expect(store).toMatchObject(expected);
  },
);
