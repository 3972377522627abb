/*
 * Collects the declarations of all groups into one catalogue. From it come a sorted list of names
 * to offer and a map for finding a declaration by name. Both are built once, when the module
 * loads, so a new group must be added to the list below to be known at all.
 */
import { dateDeclarations } from "./declarations/dateDeclarations.ts";
import { engineeringDeclarations } from "./declarations/engineeringDeclarations.ts";
import { financialDeclarations } from "./declarations/financialDeclarations.ts";
import { logicalDeclarations } from "./declarations/logicalDeclarations.ts";
import { lookupDeclarations } from "./declarations/lookupDeclarations.ts";
import { mathDeclarations } from "./declarations/mathDeclarations.ts";
import {
  databaseDeclarations,
  externalDeclarations,
  informationDeclarations,
  operatorDeclarations,
} from "./declarations/others.ts";
import { statisticsDeclarations } from "./declarations/statisticsDeclarations.ts";
import { textDeclarations } from "./declarations/textDeclarations.ts";
import type { FunctionDeclaration } from "./FunctionDeclaration.ts";

const offered = [
  ...mathDeclarations,
  ...statisticsDeclarations,
  ...textDeclarations,
  ...dateDeclarations,
  ...logicalDeclarations,
  ...lookupDeclarations,
  ...financialDeclarations,
  ...engineeringDeclarations,
  ...databaseDeclarations,
  ...informationDeclarations,
  ...externalDeclarations,
];

/**
 * Operators can be found here but aren't offered. If two declarations had the same name, the later
 * one would win.
 */
const byName = new Map([...offered, ...operatorDeclarations].map((declaration) => [declaration.name, declaration]));

/** The English names of all functions that users can choose. */
export const functionCatalogue: readonly string[] = offered.map(({ name }) => name).sort();

/** Returns the declaration of a function by its name in a formula or a file. Letter case is ignored. */
export function declarationOf(name: string): FunctionDeclaration | undefined {
  // Upper case comes first because the pattern and the keys rely on it: "_xlfn.ifna" becomes
  // "_XLFN.IFNA", then "IFNA".
  return byName.get(name.toUpperCase().replace(/^(?:_XL[A-Z]+\.)+/, ""));
}
