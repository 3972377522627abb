// @vitest-environment happy-dom
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test } from "vitest";
import { commandManager } from "../../editing/CommandManager.ts";
import { panesStore } from "../../grid/PanesStore.ts";
import { scrollStore } from "../../grid/ScrollStore.ts";
import { sheetScene } from "../../grid/SheetScene.ts";
import { RulesPanel } from "./RulesPanel.tsx";

test("frames the cells of the rule under the pointer, also once the one before is removed there", async () => {
  service.override(fontRuler, FileRuler);
  const rules = ["A1", "A3"].map(
    (cells) =>
      `<conditionalFormatting sqref="${cells}"><cfRule type="uniqueValues" priority="1"/></conditionalFormatting>`,
  );
  commandManager.load(await openWorkbook({ sheets: { Data: `<sheetData/>${rules.join("")}` } }));
  appStore.appLoadingState = AppLoadingState.Complete;
  scrollStore.size = { width: 800, height: 400 };
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  onTestFinished(() => {
    flushSync(() => root.unmount());
    service.destroy();
  });
  flushSync(() => root.render(<RulesPanel />));

  const framedRows = () => sheetScene.nodesIn(panesStore.panes[0]!).map(({ y }) => Math.round(y / 20));
  const find = (id: string) => document.querySelector<HTMLElement>(`[data-testid="${id}"]`)!;
  flushSync(() => find("rule-0").dispatchEvent(new PointerEvent("pointerover", { bubbles: true })));
  await expect.poll(framedRows).toEqual([0]);
  flushSync(() => find("remove-rule-0").click());
  await expect.poll(framedRows).toEqual([2]);
});
