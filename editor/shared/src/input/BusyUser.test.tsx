// @vitest-environment happy-dom
import { ContextMenu, FormDialog, modalStore, Overlays } from "@zorvy/design-system";
import { service } from "@zorvy/signals";
import { act, type ReactNode, useEffect } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, expect, test, vi } from "vitest";
import { busyUser } from "./BusyUser.ts";

vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
afterEach(() => {
  vi.useRealTimers();
  service.destroy();
});

const items = [{ itemKey: "all", items: [{ itemKey: "delete", label: "Delete row" }] }];

function Form() {
  // Opens the dialog on mount and closes it on unmount, so that rendering null ends the form just
  // as it ends the menu.
  useEffect(() => {
    modalStore.openModal(<FormDialog title="Row height" onApply={() => {}} />);
    return modalStore.closeModal;
  }, []);
  return <Overlays />;
}

test.each<[string, ReactNode]>([
  ["a menu", <ContextMenu key="menu" isOpen anchor={{ x: 0, y: 0 }} items={items} onOpenChange={() => {}} />],
  ["a form", <Form key="form" />],
])(
  "the edits of other users are delayed while the user has %s open for the selection, but not for long",
  async (_, layer) => {
    // Must come before the first render, so that the timers started for an open layer are fake
    // ones.
    vi.useFakeTimers();
    const root = createRoot(document.body.appendChild(document.createElement("div")));
    const seen = [busyUser.isBusy];
    for (const shown of [layer, null, layer]) {
      await act(async () => root.render(shown));
      seen.push(busyUser.isBusy);
    }
    vi.runOnlyPendingTimers();
    seen.push(busyUser.isBusy);
    await act(async () => root.render(null));
    // In order: nothing open, opened, closed, opened again, still open after the timers have run,
    // closed. The fifth value shows the time limit: the layer is still rendered, but the user no
    // longer counts as busy.
    expect([...seen, busyUser.isBusy]).toEqual([false, true, false, true, false, false]);
  },
);
