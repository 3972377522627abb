// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { Modal } from "./Modal.tsx";

// React expects this flag wherever `act` is used, and warns without it.
beforeEach(() => void vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true));
afterEach(() => void vi.unstubAllGlobals());

it.each([
  ["stays mounted after it has been shown", undefined, ["gone", "seen", "hidden"]],
  ["is unmounted if keepMounted is false", false, ["gone", "seen", "gone"]],
])("a hidden modal %s", async (_, keepMounted, states) => {
  const place = document.body.appendChild(document.createElement("main"));
  const root = createRoot(place);
  // Renders into the same root each time, so a state can depend on the previous ones. "gone" means
  // that the element isn't in the document, "hidden" that it is there with `display: none`.
  const stateAfter = async (visible: boolean) => {
    await act(async () => root.render(<Modal scope="inplace" label="A" {...{ visible, keepMounted }} />));
    const element = place.querySelector<HTMLElement>(".Modal");
    return !element ? "gone" : element.style.display === "none" ? "hidden" : "seen";
  };
  // The calls run one after another, from left to right, so the last one hides a modal that has
  // been seen.
  expect([await stateAfter(false), await stateAfter(true), await stateAfter(false)]).toEqual(states);
  await act(async () => root.unmount());
});
