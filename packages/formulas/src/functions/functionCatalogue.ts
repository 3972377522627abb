import { date } from "./declarations/date.ts";
import { engineering } from "./declarations/engineering.ts";
import { financial } from "./declarations/financial.ts";
import { logical } from "./declarations/logical.ts";
import { lookup } from "./declarations/lookup.ts";
import { math } from "./declarations/math.ts";
import { database, external, information, signs } from "./declarations/others.ts";
import { statistics } from "./declarations/statistics.ts";
import { text } from "./declarations/text.ts";
import type { FunctionDeclaration } from "./FunctionDeclaration.ts";

const offered = [
  ...math,
  ...statistics,
  ...text,
  ...date,
  ...logical,
  ...lookup,
  ...financial,
  ...engineering,
  ...database,
  ...information,
  ...external,
];

const byName = new Map([...offered, ...signs].map((declaration) => [declaration.name, declaration]));

/** The English names of all functions that users can choose. */
export const functionCatalogue: readonly string[] = offered.map(({ name }) => name).sort();

/** Returns the declaration of a function by its name in a formula or a file. Letter case is ignored. */
export function declarationOf(name: string): FunctionDeclaration | undefined {
  return byName.get(name.toUpperCase().replace(/^(?:_XL[A-Z]+\.)+/, ""));
}
