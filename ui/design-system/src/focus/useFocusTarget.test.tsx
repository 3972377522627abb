// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { useFocusTarget } from "./useFocusTarget.ts";

// React's `act` warns unless this flag is set.
vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);

const nameOf = (element: EventTarget | null) => (element as Element | null)?.id ?? "nothing";
/**
 * `nameOf` is defined outside the component, so its identity is stable and the hook doesn't
 * register its listeners anew on each render.
 */
const Shown = () => <output>{useFocusTarget(nameOf)}</output>;

test("returns the element that was last pressed or focused in the window", async () => {
  const [first, second] = ["first", "second"].map((id) =>
    document.body.appendChild(Object.assign(document.createElement("button"), { id })),
  );
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  await act(async () => root.render(<Shown />));
  const after = async (run: () => void) => {
    await act(async () => run());
    return document.querySelector("output")!.textContent;
  };
  expect(await after(() => first!.focus())).toBe("first");
  // This event doesn't bubble, so the window gets it only by capturing. The focus itself stays on
  // the first button.
  expect(await after(() => second!.dispatchEvent(new Event("pointerup")))).toBe("second");
  // Nothing gains the focus, so `relatedTarget` is null.
  expect(await after(() => first!.blur())).toBe("nothing");
  await act(async () => root.unmount());
});
