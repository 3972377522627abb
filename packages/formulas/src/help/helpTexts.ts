/*
 * Merges the help tables of the separate subjects into one lookup by English function name, from
 * which `getFunctionHelp` takes its Russian and English texts.
 */
import type { HelpTexts } from "./HelpText.ts";
import { databaseHelp } from "./texts/databaseHelp.ts";
import { dateHelp } from "./texts/dateHelp.ts";
import { engineeringHelp } from "./texts/engineeringHelp.ts";
import { externalHelp } from "./texts/externalHelp.ts";
import { financialHelp } from "./texts/financialHelp.ts";
import { informationHelp } from "./texts/informationHelp.ts";
import { logicalHelp } from "./texts/logicalHelp.ts";
import { lookupHelp } from "./texts/lookupHelp.ts";
import { mathHelp } from "./texts/mathHelp.ts";
import { statisticsHelp } from "./texts/statisticsHelp.ts";
import { textHelp } from "./texts/textHelp.ts";

/**
 * If two tables share a key, the one spread later silently wins. An entry may also be a plain
 * string: `textsOf` then follows it to the function that replaces this one. A name without an
 * entry gets no help.
 */
export const helpTexts: HelpTexts = {
  ...databaseHelp,
  ...dateHelp,
  ...engineeringHelp,
  ...externalHelp,
  ...financialHelp,
  ...informationHelp,
  ...logicalHelp,
  ...lookupHelp,
  ...mathHelp,
  ...statisticsHelp,
  ...textHelp,
};
