import { type Action, choice, lazyComponent, type Submenu } from "@zorvy/editor-shared";
import {
  declarationOf,
  type FunctionCategory,
  functionCatalogue,
  loadFunctionHelp,
  localFunctionName,
} from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { t } from "./messages.ts";

const CATEGORIES = [
  "date",
  "engineering",
  "information",
  "logical",
  "math",
  "lookup",
  "statistics",
  "text",
  "financial",
  "database",
] as const satisfies readonly FunctionCategory[];

/** Begins a formula with a function, or goes on with it in the one that is typed. Its arguments are explained there. */
export function beginFormula(name: string, firstArgument = ""): void {
  const call = `${localFunctionName(name, getLocale())}(${firstArgument}`;
  const isTyping = formulaBarStore.isEditing && formulaBarStore.isFormula;
  if (!isTyping && !(formulaBarStore.completeEdit() && formulaBarStore.setEditMode("textComponent", { isProxy: true })))
    return;
  formulaBarStore.insertText(isTyping ? call : `=${call}`);
}

export const insertFunction: Action<string> = {
  name: "InsertFunction",
  edits: true,
  run: (name) => beginFormula(name),
};

function functionsOf(category: FunctionCategory) {
  const names = functionCatalogue.filter((name) => declarationOf(name)?.category === category);
  return names
    .map((name) => choice(insertFunction, name, { label: localFunctionName(name, getLocale()) }))
    .sort((first, second) => first.label.localeCompare(second.label, getLocale()));
}

const loadList = async () => {
  const [help, { createFunctionList }] = await Promise.all([loadFunctionHelp(), import("./FunctionList.tsx")]);
  return { FunctionList: createFunctionList(help) };
};

/** All functions, with a field that searches them. */
export const allFunctions: Submenu = {
  name: "allFunctions",
  label: t("all_functions"),
  icon: "search",
  edits: true,
  panel: lazyComponent(loadList, "FunctionList"),
};

/** The functions that read nothing but the workbook, by what they are for. */
export const functionCategories: readonly Submenu[] = CATEGORIES.map((category) => ({
  name: `functions-${category}`,
  label: t(category),
  edits: true,
  entries: () => functionsOf(category),
}));
