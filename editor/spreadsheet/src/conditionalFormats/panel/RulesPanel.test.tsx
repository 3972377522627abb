// @vitest-environment happy-dom
import { service } from "@zorvy/signals";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test } from "vitest";
import { panesStore } from "../../grid/PanesStore.ts";
import { sheetScene } from "../../grid/SheetScene.ts";
import { openInPage } from "../../testing/openInPage.ts";
import { RulesPanel } from "./RulesPanel.tsx";

/**
 * The `!` hides a missing element from the compiler, so a wrong id fails where the result is used.
 */
const find = (id: string) => document.querySelector<HTMLElement>(`[data-testid="${id}"]`)!;

/**
 * Opens a workbook with one conditional format per entry and renders the panel. An entry holds the
 * attributes of a `cfRule` and must close the tag itself. The rules get the cells A1, A3, A5 and
 * so on, so the rows tell them apart.
 */
async function showRules(rules: readonly string[], styles?: string): Promise<void> {
  const formats = rules.map(
    (rule, at) => `<conditionalFormatting sqref="A${2 * at + 1}"><cfRule priority="1" ${rule}</conditionalFormatting>`,
  );
  await openInPage({ sheets: { Data: `<sheetData/>${formats.join("")}` }, styles }, { width: 800, height: 400 });
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  // Unmounts before the services are destroyed, so that no mounted panel still observes them.
  onTestFinished(() => {
    flushSync(() => root.unmount());
    service.destroy();
  });
  flushSync(() => root.render(<RulesPanel />));
}

test("the sheet frames the cells of the rule under the pointer, also after the rule above has been removed", async () => {
  await showRules(['type="uniqueValues"/>', 'type="uniqueValues"/>']);
  // Turns the positions of the frames into zero-based rows, counting on rows of 20 pixels: y = 40
  // is row 2.
  const framedRows = () => sheetScene.nodesIn(panesStore.panes[0]!).map(({ y }) => Math.round(y / 20));
  // React derives `onPointerEnter` from the bubbling "pointerover", so that is the event to send.
  flushSync(() => find("rule-0").dispatchEvent(new PointerEvent("pointerover", { bubbles: true })));
  await expect.poll(framedRows).toEqual([0]);
  flushSync(() => find("remove-rule-0").click());
  // No pointer event follows the click. The card under the pointer now shows the rule of A3, so
  // the frame has to move to row 2.
  await expect.poll(framedRows).toEqual([2]);
});

test.each([
  ["[$-F800]dddd\\,\\ mmmm\\ dd", /Длинная датаПример: .*15 марта 2024/],
  ["0.000", /0\.000Пример: 1234,500/],
])(
  "the panel shows the name and a sample of the number format %s of a rule from another program",
  async (code, shown) => {
    const dxf = `<dxf><numFmt numFmtId="170" formatCode="${code}"/></dxf>`;
    await showRules(['type="uniqueValues" dxfId="0"/>'], `<dxfs>${dxf}</dxfs>`);
    flushSync(() => find("rule-0").click());
    expect(find("rule-number-format").closest(".tessel-field")?.textContent).toMatch(shown);
  },
);

test("the invalid field of a condition that can't be saved is marked", async () => {
  await showRules([]);
  flushSync(() => find("add-rule").click());
  const errors = () => document.querySelectorAll('[aria-invalid="true"]').length;
  expect(errors()).toBe(0);
  // Unlike `submit()`, `requestSubmit()` fires the submit event, on which the form's handler
  // depends.
  flushSync(() => document.querySelector("form")!.requestSubmit());
  await expect.poll(errors).toBe(1);
});

test("opening a rule focuses its first field, but not the field for its cells", async () => {
  await showRules(['type="uniqueValues"/>']);
  flushSync(() => find("rule-0").click());
  expect(document.activeElement?.closest("label")?.textContent).toBe("Один стиль");
});
