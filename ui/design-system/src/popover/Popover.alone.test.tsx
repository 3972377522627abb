// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { Popover } from "./Popover.tsx";

// React warns about `act` in a test environment unless this global is true.
vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);

test.each([
  [true, "closes"],
  [false, "stays open"],
])("with takesFocus %s, it %s when a key returns the focus to its previous element", async (takesFocus, _) => {
  const input = document.body.appendChild(document.createElement("input"));
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  const onOpenChange = vi.fn();
  // The input must have the focus before the popover is rendered, because it plays the previous
  // element that the focus returns to.
  input.focus();
  const popover = (
    <Popover isOpen anchor={{ x: 0, y: 0 }} label="Filter" takesFocus={takesFocus} onOpenChange={onOpenChange}>
      <button type="button">Apply</button>
    </Popover>
  );
  await act(async () => root.render(popover));
  await act(async () => document.querySelector("button")!.focus());
  expect(onOpenChange).not.toHaveBeenCalled();
  await act(async () => input.focus());
  // `[[false]]` means exactly one call, with `false` as its only argument. Without `takesFocus`,
  // `closeBehindUser` does nothing, so no call is expected.
  expect(onOpenChange.mock.calls).toEqual(takesFocus ? [[false]] : []);
  await act(async () => root.unmount());
});
