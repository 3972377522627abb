/*
 * Declares a list of characteristics that need a name and a val, while relation and vocabulary may
 * be left out.
 */
import { table } from "../types/table.ts";

table(
  "characteristics",
  "plain",
  `
$root  additionalCharacteristics>CT_AdditionalCharacteristics

CT_AdditionalCharacteristics  0* characteristic>CT_Characteristic
CT_Characteristic             @ name! relation! val! vocabulary
`,
);
