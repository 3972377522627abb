import type { HelpTexts } from "./HelpText.ts";
import { database } from "./texts/database.ts";
import { date } from "./texts/date.ts";
import { engineering } from "./texts/engineering.ts";
import { external } from "./texts/external.ts";
import { financial } from "./texts/financial.ts";
import { information } from "./texts/information.ts";
import { logical } from "./texts/logical.ts";
import { lookup } from "./texts/lookup.ts";
import { math } from "./texts/math.ts";
import { statistics } from "./texts/statistics.ts";
import { text } from "./texts/text.ts";

export const helpTexts: HelpTexts = {
  ...database,
  ...date,
  ...engineering,
  ...external,
  ...financial,
  ...information,
  ...logical,
  ...lookup,
  ...math,
  ...statistics,
  ...text,
};
