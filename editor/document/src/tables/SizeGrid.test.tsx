// @vitest-environment happy-dom
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test } from "vitest";
import { SizeGrid } from "./SizeGrid.tsx";

test.each(["before", "after"])("has the keys of a pop-up that got the focus %s the grid was there", (moment) => {
  const popUp = document.createElement("div");
  popUp.role = "dialog";
  popUp.tabIndex = -1;
  document.body.append(popUp);
  const root = createRoot(popUp);
  onTestFinished(() => {
    flushSync(() => root.unmount());
    popUp.remove();
  });
  if (moment === "before") popUp.focus();
  flushSync(() => root.render(<SizeGrid close={() => {}} />));
  if (moment === "after") popUp.focus();
  expect(document.activeElement?.className).toBe("zrv-size-grid");
});
