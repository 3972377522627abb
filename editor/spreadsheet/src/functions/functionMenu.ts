/*
 * Defines the menus that insert functions: a searchable list of all functions and one submenu per
 * category. Choices in both run `insertFunction`, which writes the start of a call into the cell
 * editor. The list and its help are loaded on demand, whereas the category submenus are built from
 * the function catalogue.
 */
import { type Action, actionChoice, lazyComponent, type Submenu } from "@zorvy/editor-shared";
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

/**
 * Begins a formula with a function, or inserts the function into the edited formula. The cell editor explains its
 * arguments.
 */
export function insertFunctionCall(name: string, firstArgument = ""): void {
  // The parenthesis stays open for the remaining arguments: SUM with "A1:A3" gives `SUM(A1:A3`,
  // and without a first argument `SUM(`.
  const call = `${localFunctionName(name, getLocale())}(${firstArgument}`;
  const isTyping = formulaBarStore.isEditing && formulaBarStore.isFormula;
  // Outside a formula, the current edit must be completed and a new one begun before "=" and the
  // call are inserted. If either step is refused, nothing is inserted.
  if (!isTyping && !(formulaBarStore.completeEdit() && formulaBarStore.setEditMode("textComponent", { isProxy: true })))
    return;
  formulaBarStore.insertText(isTyping ? call : `=${call}`);
}

export const insertFunction: Action<string> = {
  name: "InsertFunction",
  edits: true,
  run: (name) => insertFunctionCall(name),
};

function functionsOf(category: FunctionCategory) {
  const names = functionCatalogue.filter((name) => declarationOf(name)?.category === category);
  // Sorted by the translated label, since the order of the catalogue names needn't be alphabetical
  // in the user's language.
  return names
    .map((name) => actionChoice(insertFunction, name, { label: localFunctionName(name, getLocale()) }))
    .sort((first, second) => first.label.localeCompare(second.label, getLocale()));
}

/**
 * FunctionList.tsx imports `insertFunction` from this module, so a dynamic import also avoids a
 * circular static import.
 */
const loadList = async () => {
  const [help, { createFunctionList }] = await Promise.all([loadFunctionHelp(), import("./FunctionList.tsx")]);
  return { FunctionList: createFunctionList(help) };
};

/** The submenu with all functions and a search field. */
export const allFunctionsMenu: Submenu = {
  name: "allFunctions",
  label: t("all_functions"),
  icon: "search",
  edits: true,
  panel: lazyComponent(loadList, "FunctionList"),
};

/** The functions by category, without those that need a server. */
export const functionCategories: readonly Submenu[] = CATEGORIES.map((category) => ({
  name: `functions-${category}`,
  label: t(category),
  edits: true,
  entries: () => functionsOf(category),
}));
