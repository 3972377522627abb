// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, it, vi } from "vitest";
import { CopyToClipboardButton } from "./CopyToClipboardButton.tsx";

it("copies its text, and shows the result for a moment", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const writeText = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
  const onCopy = vi.fn();
  const place = document.createElement("div");
  const root = createRoot(place);
  const show = (content: unknown) =>
    act(async () =>
      root.render(
        <CopyToClipboardButton text="words" onCopy={onCopy} timeout={1}>
          {content as React.ReactElement<object>}
        </CopyToClipboardButton>,
      ),
    );
  await show(<button type="button">Copy</button>);
  const button = place.querySelector("button")!;
  // The clipboard accepts the first click. The end of that round makes it refuse, so the second
  // round takes the error path.
  for (const outcome of ["success", "error"]) {
    button.click();
    // With a timeout of 1 ms the result is gone almost at once, so this has to poll without the
    // default pause.
    await vi.waitFor(() => expect(button.dataset.copy).toBe(outcome), { interval: 0 });
    await vi.waitFor(() => expect(button.dataset.copy).toBeUndefined());
    writeText.mockRejectedValue("refused");
  }
  expect(onCopy.mock.calls).toEqual([
    ["words", { ok: true }],
    ["words", { ok: false, error: "refused" }],
  ]);
  // A plain string is no element, so the component throws while rendering and `act` rejects.
  await expect(show("Copy")).rejects.toThrow("Only an element");
});
