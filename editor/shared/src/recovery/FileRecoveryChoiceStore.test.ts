import type { Answer, EditorWindowChannels } from "@zorvy/desktop-ipc";
import { err, ok, withResolvers } from "@zorvy/utils";
import { expect, test, vi } from "vitest";
import { FileRecoveryChoiceStore } from "./FileRecoveryChoiceStore.ts";

test("a warning that was dismissed comes back only for another failure, and late news changes nothing", () => {
  const store = new FileRecoveryChoiceStore();
  const visibleAfter = (revision: number, kind: "ready" | "disk-full" | "error") => {
    store.apply({ revision, kind });
    return store.warningVisible;
  };
  expect([visibleAfter(1, "disk-full"), visibleAfter(0, "ready")]).toEqual([true, true]);
  store.dismissWarning();
  expect([visibleAfter(2, "disk-full"), visibleAfter(3, "error"), visibleAfter(4, "ready")]).toEqual([
    false,
    true,
    false,
  ]);
});

test("what was written last is proposed", () => {
  const store = new FileRecoveryChoiceStore();
  const latest = (savedAt?: number) => {
    store.setDocument({
      kind: "pending",
      displayName: "a.docx",
      createdAt: 5,
      hasFile: savedAt !== undefined,
      savedAt,
    });
    return store.latest;
  };
  expect([latest(), latest(4), latest(6)]).toEqual(["copy", "copy", "file"]);
});

test.each([
  ["saved", ok(), { isPending: false, choiceVisible: false, choiceState: "idle" }],
  ["restore", ok(), { isPending: true, choiceVisible: false, choiceState: "idle" }],
  ["saved", err("cancelled"), { isPending: true, choiceVisible: true, choiceState: "idle" }],
  ["restore", err("Unable to open recovery copy"), { isPending: true, choiceVisible: true, choiceState: "failed" }],
] as const)("the choice %j is sent once, and answered with %j", async (choice, answer, expected) => {
  const store = new FileRecoveryChoiceStore();
  const answering = withResolvers<Answer>();
  const ask = vi.fn(() => answering.promise);
  store.connect({ ResolveRecovery: { ask } } as unknown as EditorWindowChannels);
  store.setDocument({ kind: "pending", displayName: "a.docx", createdAt: 0, hasFile: true });
  store.requestChoice();
  const choices = [store.resolveRecoveryChoice(choice), store.resolveRecoveryChoice(choice)];
  answering.resolve(answer);
  await Promise.all(choices);
  expect(ask).toHaveBeenCalledOnce();
  expect(store).toMatchObject(expected);
});
