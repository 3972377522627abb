/*
 * Checks validations from the file to the saved result: which typed values are accepted, how a
 * refusal is explained, which choices a formula gives, and how a draft is previewed and saved.
 * Each test opens a small workbook with one validation on D1:D9 and then works through the same
 * shared stores as the editor. Those services are destroyed after each test, so no draft or
 * selection carries over.
 */
import { fromA1Text } from "@zorvy/ranges";
import {
  insertRows,
  listChoices,
  listSourceAt,
  removeDataValidations,
  validationsOf,
  writeCellText,
} from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { afterEach, expect, it } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetContext } from "../editing/PageSheetContext.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { openInPage } from "../testing/openInPage.ts";
import { explainRefusedValue } from "./explainRefusedValue.ts";
import { validationDraftStore } from "./panel/ValidationDraftStore.ts";
import { valueListStore } from "./ValueListStore.ts";

/**
 * The formulas below depend on these values: A1 and A2 add up to 30, B1:B2 hold the words of the
 * lists, and C1 holds the address of those words as text for `INDIRECT`.
 */
const CELLS = `<sheetData>
  <row r="1"><c r="A1"><v>10</v></c><c r="B1" t="str"><v>да</v></c><c r="C1" t="str"><v>B1:B2</v></c></row>
  <row r="2"><c r="A2"><v>20</v></c><c r="B2" t="str"><v>нет</v></c></row>
</sheetData>`;

const NAMES = `<definedNames><definedName name="states">A!$B$1:$B$2</definedName></definedNames>`;

/**
 * Puts sheet 0 before the row and column, so "D1" becomes [0, 0, 3].
 */
const cellAt = (address: string) => [0, ...fromA1Text(address)!.slice(0, 2)] as [number, number, number];

/**
 * The formulas become `formula1` and `formula2` in the order given. They are inserted into XML as
 * they are, so a caller has to write `>` as `&gt;`.
 */
async function open(attributes: string, ...formulas: string[]): Promise<void> {
  const limits = formulas.map((text, at) => `<formula${at + 1}>${text}</formula${at + 1}>`).join("");
  const validation = `<dataValidation sqref="D1:D9" allowBlank="1" showErrorMessage="1" ${attributes}>${limits}</dataValidation>`;
  await openInPage({ workbook: NAMES, sheets: { A: `${CELLS}<dataValidations>${validation}</dataValidations>` } });
}

afterEach(() => service.destroy());

// The last two columns are the allowed and the refused texts. For duplicates, typing 7 gives 1 + 0
// = 1 and passes, while 10 is also in A1 and gives 1 + 1 = 2, so the typed value has to be counted
// in D1 already. An empty limit or an unknown function refuses nothing, but a formula that ends in
// an error does.
it.each([
  ["a limit in cells", `type="whole"`, ["A1", "SUM(A$1:A$2)"], ["10", "30"], ["9", "31"]],
  ["an empty cell as the limit", `type="decimal" operator="lessThan"`, ["E1"], ["7"], []],
  ["a formula that excludes duplicates", `type="custom"`, ["COUNTIF(D:D,D1)+COUNTIF(A:A,D1)=1"], ["7"], ["10"]],
  ["a formula that finds an error", `type="custom"`, ['FIND("@",D1)'], ["a@b"], ["ab"]],
  ["a function that we don't have", `type="custom"`, ["UNHEARD(D1)"], ["7"], []],
  ["a list by its name", `type="list"`, ["states"], ["ДА"], ["states"]],
  ["a list that a formula finds", `type="list"`, ["INDIRECT($C$1)"], ["да", '=B1&""'], ["Может", "=1+1"]],
])("checks typed values against %s", async (_, attributes, formulas, allowed, refused) => {
  await open(attributes, ...formulas);
  const type = (text: string) => commandManager.change({}, (context) => writeCellText(context, cellAt("D1"), text))?.ok;
  for (const text of allowed) expect(type(text), text).toBe(true);
  for (const text of refused) expect(type(text), text).toBe(false);
});

// The long list has 14 values: the message names the first 12 and counts the other 2.
it.each([
  ["of cells", `type="list"`, ["$B$1:$B$2"], "Можно ввести: да, нет. "],
  ["of a long list", `type="list"`, ['"1,2,3,4,5,6,7,8,9,10,11,12,13,14"'], "10, 11, 12 и ещё 2. "],
  ["between limits in cells", `type="whole"`, ["A1", "SUM(A$1:A$2)"], "Целое число: от 10 до 30. "],
  ["that a formula checks", `type="custom"`, ["D1=A1"], "Формула: =D1=A1. "],
])("lists the accepted values %s when another one is refused", async (_, attributes, formulas, words) => {
  await open(attributes, ...formulas);
  selectionStore.selectCell([0, 3]);
  expect(explainRefusedValue()?.children).toContain(words);
});

it("offers the values that a formula returns", async () => {
  // A2 is greater than A1 (20 and 10), so the formula takes the branch that reads the address in
  // C1 and returns B1:B2.
  await open(`type="list"`, "IF(A2&gt;A1,INDIRECT(C1),E1)");
  const { model } = commandManager;
  const source = listSourceAt(model, cellAt("D1"), sheetContext);
  expect(source && listChoices(model, source).map(({ text }) => text)).toEqual(["да", "нет"]);
});

it("shows a preview of an edited list, unless it is invalid", async () => {
  await open(`type="list"`, '"a"');
  const { model } = commandManager;
  const shown = () => validationsOf((valueListStore.modelWithDraft ?? model).worksheet[0]!)[0]!.node.viewType;
  validationDraftStore.begin(validationsOf(sheetsStore.worksheet!)[0]);
  valueListStore.preview = (context) => validationDraftStore.preview(context);
  validationDraftStore.change({ view: "chip" });
  // The model has to be the same object as before, which shows that the preview didn't change the
  // workbook.
  expect([shown(), commandManager.model]).toEqual(["chip", model]);
  // A list without items is invalid, so `preview` writes nothing. The chip view chosen before
  // disappears too, although it is still in the draft.
  validationDraftStore.change({ items: [] });
  expect(shown()).toBeUndefined();
});

it("saves an edited list in one undo step, adjusts it to moved cells, and closes it when its validation is removed", async () => {
  await open(`type="list"`, '"a"');
  const told = () =>
    validationsOf(commandManager.model.worksheet[0]!).map(({ node }) => `${node.sqref} ${node.formula1?.v_}`);
  const draft = validationDraftStore;
  draft.begin(validationsOf(sheetsStore.worksheet!)[0]);
  // One item for each rule of saving: a blank, a repeat in other letter case, a number with a
  // space, and a comma.
  draft.change({ items: ["да", " ", "ДА", "1 500", "a,b"].map((text, key) => ({ key, text })) });
  expect([draft.save(), draft.faults]).toEqual([false, { commas: [4] }]);
  draft.change({ items: draft.form.items.slice(0, 4) });
  // The draft stays open while its cells move.
  commandManager.change({}, (context) => insertRows(context, 0, 0, 0, "before"));
  expect(draft.save()).toBe(true);
  // The blank is dropped, "ДА" has the same key as "да" and gets a number, and "1 500" is stored
  // as 1500. The new row has moved D1:D9 to D2:D10.
  expect(told()).toEqual(['D2:D10 "да,ДА (2),1500"']);
  commandManager.undo();
  // The undo restores the values but not the old address, because the inserted row is a step of
  // its own.
  expect(told()).toEqual(['D2:D10 "a"']);
  await open(`type="list"`, "states");
  draft.begin(validationsOf(sheetsStore.worksheet!)[0]);
  // Only the view changes, so `keepsValues` is true and the name `states` stays in the formula
  // instead of the values it stands for.
  draft.change({ view: "chip" });
  draft.save();
  expect(told()).toEqual(["D1:D9 states"]);
  draft.begin(validationsOf(sheetsStore.worksheet!)[0]);
  // No counterpart of the edited validation is left after this change, so the store drops the
  // draft.
  commandManager.change({}, (context) => removeDataValidations(context, 0, [[-1, -1, -1, -1]]));
  expect(draft.isOpen).toBe(false);
});
