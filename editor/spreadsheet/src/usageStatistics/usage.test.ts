// @vitest-environment happy-dom

import { actionTable } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { afterEach, expect, test } from "vitest";
import { countCriterion } from "../conditionalFormats/panel/countCriterion.ts";
import { usagePathOf } from "./usagePathOf.ts";

afterEach(() => service.destroy());

// Pasting repeats too, but it has a label and is therefore counted. Moving the cursor repeats
// without a label and leaves no path.
test("actions are counted by name, place and chosen option, but not the keys that move the selection", () => {
  const counted: string[] = [];
  // The paths have to be set before the first action is counted.
  actionTable.defaultPath = usagePathOf;
  actionTable.counted((path) => counted.push(path.join()));
  actionTable.count({ name: "openFile", label: "Open" }, "Menu");
  actionTable.count({ name: "Paste", label: "Paste", repeats: true }, "Shortcut");
  actionTable.count({ name: "MoveCursorUp", repeats: true }, "Shortcut");
  actionTable.count({ name: "print", label: "Print" }, "Shortcut");
  // The chosen option takes the place of the action's name, so "SetTextOverflow" doesn't appear in
  // the result.
  actionTable.count("SetTextOverflow", "Menu", { specialTallyoNameForVoid: "TextClip" });
  countCriterion("notBetween");
  // Names start with a capital, and "print" is replaced by its name in the statistics. The
  // criterion adds a fourth part to its path.
  expect(counted).toEqual([
    "OpenFile,Menu,User_action",
    "Paste,Shortcut,User_action",
    "FilePrintOpen,Shortcut,User_action",
    "TextClip,Menu,User_action",
    "ConditionalFormattingSelectCriteria,Sidebar,User_action,Criteria_not_between",
  ]);
});
