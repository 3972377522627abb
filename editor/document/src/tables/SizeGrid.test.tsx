// @vitest-environment happy-dom
import { actionTable } from "@zorvy/editor-shared";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { SizeGrid } from "./SizeGrid.tsx";
import { newTable } from "./tableActions.ts";

let popUp: HTMLElement;
let open: () => void;

beforeEach(() => {
  popUp = document.createElement("div");
  popUp.role = "dialog";
  popUp.tabIndex = -1;
  document.body.append(popUp);
  const root = createRoot(popUp);
  // `flushSync` finishes rendering before `open` returns, so the squares can be queried at once.
  open = () => flushSync(() => root.render(<SizeGrid close={() => {}} />));
  onTestFinished(() => {
    flushSync(() => root.unmount());
    popUp.remove();
  });
});

test("clicking the size grid inserts a table of the clicked size, or of the size chosen by arrow keys", () => {
  // Only the arguments matter here, so the action is kept from running.
  const run = vi.spyOn(actionTable, "run").mockReturnValue(undefined as never);
  onTestFinished(() => run.mockRestore());
  open();
  const grid = popUp.querySelector("button")!;
  // No pointer has entered the square, so the size must come from the click's target.
  popUp.querySelector<HTMLElement>("[data-size='5x4']")!.click();
  expect(run).toHaveBeenLastCalledWith(newTable, "Popup", { rows: 5, columns: 4 });
  // The chosen size is still 1x1, and the arrow makes it 2x1. It must be rendered before the next
  // click, which has the button as its target and therefore uses the chosen size.
  flushSync(() => grid.dispatchEvent(new KeyboardEvent("keydown", { key: "ArrowDown", bubbles: true })));
  grid.click();
  expect(run).toHaveBeenLastCalledWith(newTable, "Popup", { rows: 2, columns: 1 });
});
